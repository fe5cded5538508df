import { Directive, inject } from '@angular/core';
import type { Activity } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreCourseResourceIndexBase } from '@core/course/resource-index-base';
import { CoreAppProvider } from '@core/services/app.service';
import { DeviceError } from '@platform/device-error';
import type { CoreCourseContentProvider } from './content-provider';

/** The main screen of an activity whose service is a `CoreCourseContentProvider`. */
@Directive()
export abstract class CoreCourseContentIndexBase<Item extends Activity = Activity> extends CoreCourseResourceIndexBase {
  protected abstract readonly activities: CoreCourseContentProvider<Item>;

  protected readonly app = inject(CoreAppProvider);
  private readonly downloads = inject(CoreCourseModulePrefetchDelegate);

  protected override invalidateContent(): Promise<void> {
    return this.activities.invalidateContent(this.module().id, this.courseId());
  }

  protected override logView(): Promise<void> {
    return this.activities.logView(this.module().instance);
  }

  /** The module with its files. The row that opened the page keeps its own record, which may be an old one. */
  protected async readFiles(): Promise<CoreCourseModuleRecord> {
    // Without the course: what that knows of the module has no files.
    const { contents } = await this.courseProvider.getModule(this.module().id);
    return { ...this.module(), contents };
  }

  /** Stores the files of the activity before `show` runs, which then makes do with what is there. */
  protected async showDownloaded(show: () => Promise<void>): Promise<void> {
    const download = this.download();
    await download;
    await show();
    void this.tellFailure(download);
  }

  /** The same for a text. Where it is new, nobody waits for its last picture: it shows as the site has it. */
  protected async showText(show: () => Promise<void>): Promise<void> {
    if (!this.app.isOnline() || (await this.downloads.isOnDevice(this.module(), this.courseId()))) {
      return this.showDownloaded(show);
    }
    const download = this.download();
    await show();
    void this.tellFailure(download);
  }

  /** The same behind what shows already. Who pays for the network decides alone when to download. */
  protected downloadBehind(): void {
    if (!this.app.isNetworkAccessLimited()) {
      // The menu shows whether it is there.
      this.downloads.download(this.module(), this.courseId()).catch(() => undefined);
    }
  }

  /** Never fails: answers what went wrong. Of a browser that keeps nothing the user has heard, and sees what the site has. */
  private async download(): Promise<DeviceError | string | undefined> {
    try {
      await this.downloads.download(this.module(), this.courseId());
      return undefined;
    } catch (error) {
      if (error instanceof DeviceError) {
        return error.problem === 'storagerefused' ? undefined : error;
      }
      return 'core.errordownloadingsomefiles';
    }
  }

  private async tellFailure(download: Promise<DeviceError | string | undefined>): Promise<void> {
    const failure = await download;
    if (failure && this.app.isOnline() && !this.destroyRef.destroyed) {
      await this.domUtils.showErrorModal(failure, true);
    }
  }

  /** The record of the activity, or of its module where the site has none. It gives the title and the description. */
  protected async readRecord(): Promise<Item | CoreCourseModuleRecord> {
    if (!this.activities.isRecordAvailable()) {
      return this.readModule();
    }
    const record = await this.activities.getRecord(this.courseId(), this.module().id);
    this.describe(record);
    return record;
  }

  protected async readModule(): Promise<CoreCourseModuleRecord> {
    const module = await this.courseProvider.getModule(this.module().id);
    this.describe(module);
    return module;
  }
}
