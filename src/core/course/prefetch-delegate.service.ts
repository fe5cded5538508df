import { Injectable, inject } from '@angular/core';
import { type CoreDownloadSize, CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { inLines } from '@core/services/in-lines';
import { CoreScreens } from '@core/services/screens.service';
import { settleAll } from '@core/services/settle-all';
import { takesLong } from '@core/services/takes-long';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreCourseUpdates } from './course-updates.service';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreCourseModuleDelegate } from './module-delegate.service';
import { CoreModuleDownloads, type CoreModulePlace } from './module-downloads.service';
import { type CoreCourseModulePrefetchHandler, placeOf } from './prefetch.records';

/** Activities whose files are asked for at the same time. */
const LINES = 4;
/** How long a screen waits for the news of files that all lie on the device. In milliseconds. */
const PATIENCE = 500;

/** Downloads activities, and knows which are on the device. Sizes are in bytes. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulePrefetchDelegate extends CoreDelegateBase<CoreCourseModulePrefetchHandler> {
  private readonly clock = inject(CoreSiteClock);
  private readonly course = inject(CoreCourseProvider);
  private readonly downloads = inject(CoreModuleDownloads);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly modules = inject(CoreCourseModuleDelegate);
  private readonly screens = inject(CoreScreens);
  private readonly updates = inject(CoreCourseUpdates);

  constructor() {
    super('CoreCourseModulePrefetchDelegate');
  }

  /** The handler of the module's type, when the app shows such activities of the site. */
  async getHandlerFor(
    module: CoreCourseModuleRecord,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<CoreCourseModulePrefetchHandler | undefined> {
    const { modname } = module;
    // What a site enables is known only while it is the current one. Its downloads go on after that.
    const find = () =>
      [...(this.sites.isCurrentSite(siteId) ? this.enabledHandlers() : this.handlers).values()].find(
        ({ modName }) => modName === modname,
      );
    await Promise.all([this.modules.whenTypesLoaded([module]), this.whenOwnLoaded(`mod_${modname}`)]);
    if (this.sites.isCurrentSite(siteId) && !this.modules.isSupported(module)) {
      return undefined;
    }
    const own = find();
    // Most are the app's own: only an unknown one is worth the wait for those of the site.
    if (own || this.modules.handlerForType(modname)) {
      return own;
    }
    await this.whenLoaded();
    return find();
  }

  async getModuleStatus(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<CoreDownloadStatus> {
    const handler = await this.getHandlerFor(module, siteId);
    if (!handler) {
      return CoreConstants.NO_DOWNLOAD;
    }
    const place = placeOf(handler, module, courseId, siteId);
    const status = await this.downloads.getStatus(place);
    if (status !== CoreConstants.DOWNLOADED) {
      return status;
    }
    await this.updates.check(courseId, siteId, (other) => this.getHandlerFor(other, siteId));
    return this.downloads.getStatus(place);
  }

  /** The same for many modules of a course, by their ids. */
  async getModulesStatuses(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<ReadonlyMap<number, CoreDownloadStatus>> {
    const places = await this.findPlaces(modules, courseId, siteId);
    let findStored = await this.downloads.readStored(siteId);
    if (places.some((place) => findStored(place).status === CoreConstants.DOWNLOADED)) {
      await this.updates.check(courseId, siteId, (other) => this.getHandlerFor(other, siteId));
      findStored = await this.downloads.readStored(siteId);
    }
    const statuses = new Map<number, CoreDownloadStatus>(modules.map(({ id }) => [id, CoreConstants.NO_DOWNLOAD]));
    for (const place of places) {
      const isComing = this.downloads.isComing(place);
      statuses.set(place.moduleId, isComing ? CoreConstants.IN_PROGRESS : findStored(place).status);
    }
    return statuses;
  }

  /** Where those of the modules lie that can be downloaded. */
  async findPlaces(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    siteId: string,
  ): Promise<CoreModulePlace[]> {
    const places = modules.map(async (module) => {
      const handler = await this.getHandlerFor(module, siteId);
      return handler && placeOf(handler, module, courseId, siteId);
    });
    return (await Promise.all(places)).filter((place) => place !== undefined);
  }

  /** The next status and contents of these modules come from the site. */
  async invalidateModules(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    const contents = modules.map(async (module) => {
      const handler = await this.getHandlerFor(module, siteId);
      await handler?.invalidateContent(module.id, courseId, siteId);
    });
    await settleAll([this.updates.invalidate(courseId, siteId), ...contents]);
  }

  /**
   * @param single whether the user downloads this module alone: of a section or a course the site was asked before
   */
  async prefetchModule(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    const handler = await this.getHandlerFor(module, siteId);
    if (handler && single) {
      const time = this.clock.timestamp(siteId);
      await handler.invalidateContent(module.id, courseId, siteId);
      this.downloads.noteAskedAnew([placeOf(handler, module, courseId, siteId)], time);
    }
    await handler?.prefetch(module, courseId, single, siteId);
  }

  /**
   * Stores the files of an activity that consists of them. Fails when one is missing. The copy on the device will do
   * while the site is not reached, and a whole one also while it takes long.
   */
  async download(module: CoreCourseModuleRecord, courseId: number): Promise<void> {
    const siteId = this.sites.getCurrentSiteId();
    const { newSince } = this.screens;
    const handler = await this.getHandlerFor(module, siteId);
    // Like its screen it takes no older answers, however long it goes on after that shows.
    const download = this.screens.readSince(newSince, async () => {
      if (handler?.download) {
        const time = Math.floor((newSince + this.clock.getLead(siteId)) / 1000);
        this.downloads.noteAskedAnew([placeOf(handler, module, courseId, siteId)], time);
        await handler.download(module, courseId, siteId);
      }
    });
    try {
      if ((await takesLong(download, PATIENCE)) && (await this.isOnDevice(module, courseId, siteId))) {
        const { bytes, isWhole } = await this.getDownloadSize([module], courseId, true, siteId);
        if (isWhole && !bytes) {
          return;
        }
      }
      await download;
    } catch (error) {
      if (!CoreError.isSilence(error) || !(await this.isOnDevice(module, courseId, siteId))) {
        throw error;
      }
    }
  }

  /** Whether an earlier download has left a copy, which may be an old one. */
  async isOnDevice(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<boolean> {
    const handler = await this.getHandlerFor(module, siteId);
    const status = handler && (await this.downloads.getStored(placeOf(handler, module, courseId, siteId)));
    return status !== undefined && status !== CoreConstants.NOT_ON_DEVICE;
  }

  /** What a download of these modules would fetch. */
  async getDownloadSize(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    single: boolean,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<CoreDownloadSize> {
    const files: CoreDownloadableFile[] = [];
    await inLines(modules, LINES, async (module) => {
      const handler = await this.getHandlerFor(module, siteId);
      files.push(...((await handler?.getFiles(module, courseId, single, siteId)) ?? []));
    });
    return this.filepool.getMissingSize(siteId, files);
  }

  /** What the module takes on the device. */
  async getStoredSize(module: CoreCourseModuleRecord, siteId = this.sites.getCurrentSiteId()): Promise<number> {
    const handler = await this.getHandlerFor(module, siteId);
    return handler ? this.filepool.getFilesSize(siteId, handler.component, module.id) : 0;
  }

  /** A course without them does not count as downloaded any more. */
  async removeModuleFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    const handler = await this.getHandlerFor(module, siteId);
    if (handler) {
      await this.filepool.deleteFiles(siteId, handler.component, module.id);
      const courseStatus = await this.course.getCourseStatus(courseId, siteId);
      await this.downloads.setStored(placeOf(handler, module, courseId, siteId), CoreConstants.NOT_ON_DEVICE);
      const { DOWNLOADED, STALE } = CoreConstants;
      if ([DOWNLOADED, STALE].some((status) => status === courseStatus)) {
        await this.course.setCourseStatus(courseId, CoreConstants.NOT_ON_DEVICE, siteId);
      }
    }
  }
}
