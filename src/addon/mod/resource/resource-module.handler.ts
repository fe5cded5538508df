import { inject, signal } from '@angular/core';
import { CoreCourseRowFiles } from '@core/course/content/row-files.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import type { CoreCourseModuleDisplayData } from '@core/course/module.records';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { foundWhenShown } from '@core/services/found-when-shown';
import { CoreMimetypeUtilsProvider } from '@core/services/mimetype-utils.service';
import { AddonModResourceHelperProvider } from './resource-helper.service';
import { AddonModResourceProvider } from './resource.service';

export class AddonModResourceModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly downloads = inject(CoreCourseModulePrefetchDelegate);
  private readonly helper = inject(AddonModResourceHelperProvider);
  private readonly mimetypeUtils = inject(CoreMimetypeUtilsProvider);
  private readonly resources = inject(AddonModResourceProvider);
  private readonly rowFiles = inject(CoreCourseRowFiles);

  constructor() {
    super('AddonModResource', 'resource', () => import('./index/index').then((m) => m.AddonModResourceIndexComponent));
  }

  override isEnabled(): boolean {
    return this.resources.isPluginEnabled();
  }

  /** The row shows the type of the file, and opens it while it is on the device. */
  override getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    const hidden = signal(true);
    return {
      ...super.getData(module, courseId, sectionId),
      icon: foundWhenShown(this.courseProvider.getModuleIconSrc(this.modName), () => this.getIcon(module, courseId)),
      buttons: [
        {
          icon: 'document',
          label: 'addon.mod_resource.openthefile',
          hidden,
          action: (_event, _navCtrl, opened) => this.open(opened, courseId),
        },
      ],
      updateStatus: (status: CoreDownloadStatus) => {
        hidden.set(true);
        if (status === CoreConstants.DOWNLOADED) {
          this.hideOpenButton(module, courseId).then(hidden.set, () => undefined);
        }
      },
    };
  }

  /** Pages of the web open in the app only, and other files from the row once they are on the device. */
  private async hideOpenButton(module: CoreCourseModuleRecord, courseId: number): Promise<boolean> {
    const status = await this.downloads.getModuleStatus(module, courseId);
    return status !== CoreConstants.DOWNLOADED || this.helper.isDisplayedInIframe(await this.readModule(module));
  }

  /** A small web site has many files, of which the first one says little. */
  private async getIcon(module: CoreCourseModuleRecord, courseId: number): Promise<string> {
    const files = await this.rowFiles.find(module, courseId);
    const isSite = files.length > 1 && /\.html?$/i.test(files[0].filename);
    return files.length && !isSite
      ? this.mimetypeUtils.getFileIcon(files[0].filename)
      : this.courseProvider.getModuleIconSrc(this.modName);
  }

  private async open(module: CoreCourseModuleRecord, courseId: number): Promise<void> {
    if (!(await this.hideOpenButton(module, courseId))) {
      await this.helper.openModuleFile(await this.readModule(module), courseId);
    }
  }

  /** With its files, which the device knows of a downloaded activity. */
  private async readModule(module: CoreCourseModuleRecord): Promise<CoreCourseModuleRecord> {
    const { contents } = await this.courseProvider.getModule(module.id, undefined, true);
    return { ...module, contents };
  }
}
