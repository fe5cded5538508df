/*
 * Describes how an external tool appears as a row in a course. The row's button starts the tool
 * directly through the provider, without a visit to the index page. Its picture begins as the
 * ordinary module icon, with a function beside it that looks up the tool's own.
 */
import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import type { CoreCourseModuleDisplayData } from '@core/course/module.records';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreAppProvider } from '@core/services/app.service';
import { foundWhenShown } from '@core/services/found-when-shown';
import { AddonModLtiProvider } from './lti.service';

export class AddonModLtiModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly app = inject(CoreAppProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly tools = inject(AddonModLtiProvider);

  constructor() {
    super(
      'AddonModLti',
      'lti',
      () => import('./index/index').then((m) => m.AddonModLtiIndexComponent),
      'mod_lti_get_launch_data',
    );
  }

  /** The row starts the tool, and shows its own picture when it has one. */
  override getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    // Serves twice: as the picture to start with, and as the fallback when `findIcon` comes back
    // with nothing.
    const ordinary = this.courseProvider.getModuleIconSrc(this.modName);
    return {
      ...super.getData(module, courseId, sectionId),
      icon: foundWhenShown(ordinary, async () => (await this.findIcon(module.id, courseId)) ?? ordinary),
      showDownloadButton: false,
      buttons: [
        {
          icon: 'link',
          label: 'addon.mod_lti.launchactivity',
          // Opens the module that is passed in at the tap, not the one `getData` was called with.
          action: (_event, _navCtrl, opened) => this.tools.open(opened, courseId),
        },
      ],
    };
  }

  /**
   * Gives undefined when the tool names no icon, or when the icon can be neither downloaded nor
   * reached. The caller then keeps the ordinary one.
   */
  private async findIcon(moduleId: number, courseId: number): Promise<string | undefined> {
    const siteId = this.sites.getCurrentSiteId();
    const { secureicon, icon } = await this.tools.getRecord(courseId, moduleId, siteId);
    // Prefers the secure icon. With `||` instead of `??`, a blank one also gives way to `icon`.
    const address = secureicon || icon;
    if (!address) {
      return undefined;
    }
    const { COMPONENT } = AddonModLtiProvider;
    // When the download fails online, the web address itself still works as a picture source;
    // offline it could not load, so it is dropped.
    return this.filepool
      .downloadUrl(siteId, address, false, COMPONENT, moduleId)
      .catch(() => (this.app.isOnline() ? address : undefined));
  }
}
