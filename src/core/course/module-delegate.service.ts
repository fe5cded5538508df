import { Injectable, inject, signal } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import type { CoreCourseModuleDisplayData, CoreCourseModuleHandler } from './module.records';

/** The types of activities. A module whose type nobody serves gets a row and a page that say so. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModuleDelegate extends CoreDelegateBase<CoreCourseModuleHandler> {
  private readonly course = inject(CoreCourseProvider);
  private readonly registerRow = (row: CoreCourseModuleHandler) => this.registerHandler(row);

  constructor() {
    super('CoreCourseModuleDelegate');
  }

  /** For a course that still asks the site which activities it has. The rows come in one file with its page. */
  prepareTypes(): void {
    void this.featureHandlers.readyRows(this.registerRow);
  }

  /** Resolves once these activities can be asked about. */
  async whenTypesLoaded(modules: readonly CoreCourseModuleRecord[]): Promise<void> {
    const types = new Set(modules.map(({ modname }) => modname));
    await Promise.all([...types].map((type) => this.featureHandlers.readyRow(type, this.registerRow)));
    // Most are the app's own: only an unknown one is worth the wait for those of the site.
    await this.whenOwnLoaded();
    if ([...types].some((type) => !this.handlerForType(type))) {
      await this.whenLoaded();
    }
  }

  displayDataFor(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    return this.usable(module)?.getData(module, courseId, sectionId) ?? this.displayUnsupported(module);
  }

  /** Nothing for a type without a page, such as a label. */
  mainComponentFor(course: CoreCourseRecord, module: CoreCourseModuleRecord): CoreComponentLoader | undefined {
    const handler = this.usable(module);
    return handler
      ? handler.getMainComponent(course, module)
      : () => import('./unsupported-module/unsupported-module').then((m) => m.CoreCourseUnsupportedModuleComponent);
  }

  /** Whether a page that holds nothing but this activity brings the pull-to-refresh. */
  showsRefresherInSingleActivity(module: CoreCourseModuleRecord): boolean {
    return this.usable(module)?.displayRefresherInSingleActivity?.() ?? true;
  }

  /** Whether the app shows the activity. */
  isSupported(module: CoreCourseModuleRecord): boolean {
    return this.usable(module) !== undefined;
  }

  /** Whether the app knows the type at all, even if the current site does not enable it. */
  handlerForType(modName: string): boolean {
    return this.findHandler(this.handlers, modName) !== undefined;
  }

  /** Whether the current site keeps the type out of the app. */
  isTypeDisabledInSite(modName: string): boolean {
    const handler = this.findHandler(this.handlers, modName);
    const site = this.sites.getCurrentSite();
    return !!handler && !!site?.isFeatureDisabled(this.featurePrefix + handler.name);
  }

  private usable({ modname }: CoreCourseModuleRecord): CoreCourseModuleHandler | undefined {
    return this.findHandler(this.enabledHandlers(), modname);
  }

  private findHandler(
    handlers: ReadonlyMap<string, CoreCourseModuleHandler>,
    modName: string,
  ): CoreCourseModuleHandler | undefined {
    for (const handler of handlers.values()) {
      if (handler.modName === modName) {
        return handler;
      }
    }
    return undefined;
  }

  private displayUnsupported({ modname, name }: CoreCourseModuleRecord): CoreCourseModuleDisplayData {
    return {
      icon: signal(this.course.getModuleIconSrc(modname)),
      title: name,
      class: 'core-course-unsupported-module-handler',
      action: (_event, navCtrl, module, courseId, options) =>
        navCtrl.push('CoreCourseUnsupportedModulePage', { module, courseId }, options),
    };
  }
}
