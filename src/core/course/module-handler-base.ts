/*
 * Turns a few constants of an activity type into a working handler: the subclass passes them to
 * the constructor, and the methods answer from them. A type that depends on a site function is
 * enabled only while the current site offers it. The row's data carries an action that pushes the
 * index page when the row is tapped.
 */
import { inject, signal } from '@angular/core';
import type { SiteFunctionName } from '@contract/functions';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CorePageName } from '@core/navigation/pages';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import type { CoreCourseModuleDisplayData, CoreCourseModuleHandler } from './module.records';

/**
 * The base of the handlers of activities: a row with the type's picture that opens the page "NAMEIndexPage".
 *
 *     constructor() {
 *       super('AddonModBook', 'book', () => import('./index/index').then((m) => m.AddonModBookIndexComponent));
 *     }
 */
export abstract class CoreCourseModuleHandlerBase implements CoreCourseModuleHandler {
  protected readonly courseProvider = inject(CoreCourseProvider);
  protected readonly sites = inject(CoreSitesProvider);

  /** @param needed the function without which a site shows no such activity */
  protected constructor(
    readonly name: string,
    readonly modName: string,
    private readonly mainComponent: CoreComponentLoader,
    private readonly needed?: SiteFunctionName,
  ) {}

  getMainComponent(): CoreComponentLoader {
    return this.mainComponent;
  }

  isEnabled(): boolean {
    // Without a needed function the type is enabled and no site is asked; with one, having no
    // current site counts as disabled.
    return !this.needed || (this.sites.getCurrentSite()?.wsAvailable(this.needed) ?? false);
  }

  getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData;
  getData(module: CoreCourseModuleRecord): CoreCourseModuleDisplayData {
    return {
      icon: signal(this.courseProvider.getModuleIconSrc(this.modName)),
      title: module.name,
      class: `addon-mod_${this.modName}-handler`,
      showDownloadButton: true,
      // The page name is built from `name`, not from `modName`: 'AddonModBook' opens
      // 'AddonModBookIndexPage'. The cast hides a wrong name from the compiler, so a page of
      // exactly that name must exist.
      action: (_event, navCtrl, opened, courseId, options) =>
        navCtrl.push(`${this.name}IndexPage` as CorePageName, { module: opened, courseId }, options),
    };
  }
}
