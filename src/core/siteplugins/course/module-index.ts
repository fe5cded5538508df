import { Component, computed, inject, viewChild } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseResourceIndexBase } from '@core/course/resource-index-base';
import { CoreCourseUnsupportedModuleComponent } from '@core/course/unsupported-module/unsupported-module';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitePluginsPluginContentComponent } from '../plugin-content';
import { CoreSitePluginsProvider } from '../siteplugins.service';
import { activityArgs } from './activity-args';

/** An activity of a type that a plug-in brings. */
@Component({
  selector: 'core-site-plugins-module-index',
  imports: [
    CoreCourseModuleMenuComponent,
    CoreCourseUnsupportedModuleComponent,
    CoreLoadingComponent,
    CoreSitePluginsPluginContentComponent,
  ],
  template: `
    <core-course-module-menu [activity]="this" />
    @if (entry(); as entry) {
      <core-site-plugins-plugin-content
        [component]="component"
        [method]="entry.handlerSchema.method"
        [args]="args()"
        [initResult]="entry.initResult"
        (onLoadingContent)="showWork()"
        (onContentLoaded)="contentLoaded()"
      />
    } @else {
      <core-loading class="core-loading-center" [hideUntil]="loaded()">
        @if (loaded()) {
          <core-course-unsupported-module [module]="module()" />
        }
      </core-loading>
    }
  `,
})
export class CoreSitePluginsModuleIndexComponent extends CoreCourseResourceIndexBase {
  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly siteHandlers = inject(CoreSiteHandlers);

  /** The plug-in may come or go while the page is open. After a reload the page is there first. */
  protected readonly entry = computed(() => this.plugins.getSitePluginHandler(this.module().modname));
  protected readonly args = computed(() => activityArgs(this.module(), this.courseId()));
  private readonly content = viewChild(CoreSitePluginsPluginContentComponent);

  get component(): string {
    return `mod_${this.module().modname}`;
  }

  protected async fetchContent(refresh: boolean): Promise<void> {
    await this.siteHandlers.ready('CoreCourseModuleDelegate');
    this.describe(this.module());
    if (refresh) {
      await this.content()?.refreshContent(false);
    }
  }

  /** The content does that itself when it is refreshed. */
  protected async invalidateContent(): Promise<void> {}

  /** The site has recorded the view when it answered. */
  protected override async logView(): Promise<void> {}

  /** What counts as shown is the plug-in's own answer. */
  protected override contentShown(): void {}

  protected contentLoaded(): void {
    this.showWorkDone();
    if (this.content()?.answer.value()) {
      super.contentShown();
    }
  }
}
