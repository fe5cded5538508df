import { Injectable, inject } from '@angular/core';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { type CoreEventObserver, CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { removeFileKeys } from '@core/sites/site-address';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { isLocalFile, replaceLocalAddresses, toLocalAddress } from '@platform/files/local-address';
import { Network } from '@platform/network';
import { CoreDownloadProgress } from './download-progress.service';
import { CoreDownloadQueue } from './download-queue.service';
import { fileKey, itemKey } from './downloads.service';
import { type PoolFile, type PoolLink, type PoolPackageRow, createLinks } from './filepool.tables';
import { CorePoolFiles, isStale } from './pool-files.service';
import { CorePoolPackages } from './pool-packages.service';

type Progress = (done?: number) => void;

export interface CorePackagesCleared {
  readonly packages: readonly PoolLink[];
}

/** What a download would fetch. */
export interface CoreDownloadSize {
  readonly bytes: number;
  /** False when the site does not tell the size of every file. */
  readonly isWhole: boolean;
}

/**
 * The files of each site that are kept on this device, filed under the feature (`component`) and the item
 * (`componentId`) that show them. Files that wait to be sent and files received from other apps are not among them.
 */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolProvider {
  /** Event of a site: no package of it counts as downloaded any more. Its data is a `CorePackagesCleared`. */
  static readonly PACKAGES_CLEARED: CoreEventName<CorePackagesCleared> = 'packages_cleared';

  private readonly events = inject(CoreEventsProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFilepoolProvider');
  private readonly network = inject(Network);
  private readonly packages = inject(CorePoolPackages);
  private readonly pool = inject(CorePoolFiles);
  private readonly progress = inject(CoreDownloadProgress);
  private readonly queue = inject(CoreDownloadQueue);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);

  /**
   * The local copy when there is one, else the remote address. For sources that are shown.
   *
   * @param timemodified when the site last changed the file; 0 when that is not known
   * @param isFirstDisplay false once the user taps or plays the file, which then is downloaded in the background
   * @param isMedia for pictures, posters and subtitles, which are downloaded in the background when they are shown
   */
  async getSrcByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
    isFirstDisplay = true,
    isMedia = false,
  ): Promise<string> {
    if (!this.storage.available || !URL.canParse(fileUrl) || isLocalFile(fileUrl)) {
      return fileUrl;
    }
    const file = await this.pool.identify(siteId, fileUrl, timemodified);
    const path = await this.findShownPath(siteId, file);
    const isWanted = isMedia || !isFirstDisplay;
    this.keepCurrent(siteId, file, createLinks(component, componentId), isWanted).catch((error) =>
      this.logger.warn('A file that is shown was not queued', error),
    );
    if (path && !this.storage.served) {
      void this.storage.whenServed();
      return fileUrl;
    }
    return path ? toLocalAddress(path) : fileUrl;
  }

  /** The same for links and downloads. */
  getUrlByUrl(...file: Parameters<CoreFilepoolProvider['getSrcByUrl']>): Promise<string> {
    return this.getSrcByUrl(...file);
  }

  /**
   * Resolves with the local address once the file is here. When the site is not reached an older copy serves.
   *
   * @param ignoreStale takes the local copy even when the site has a newer one
   * @param timemodified when the site last changed the file; 0 when that is not known
   */
  async downloadUrl(
    siteId: string,
    fileUrl: string,
    ignoreStale = false,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
  ): Promise<string> {
    const path = await this.downloadPath(siteId, fileUrl, ignoreStale, component, componentId, timemodified);
    await this.storage.whenServed();
    return toLocalAddress(path);
  }

  /** The same with the path for `CoreFileProvider`, which needs nobody who serves it. */
  async downloadPath(
    siteId: string,
    fileUrl: string,
    ignoreStale = false,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
  ): Promise<string> {
    const file = await this.pool.identify(siteId, fileUrl, timemodified);
    const links = createLinks(component, componentId);
    const copy = await this.pool.find(siteId, file);
    const found = copy && ignoreStale ? copy : await this.queue.fetch(siteId, file, links).catch(serveAnyway(copy));
    return found.path;
  }

  /** HTML as others can use it: with the addresses at the site, without a key, in place of those of this device. */
  nameAtSite(html: string): Promise<string> {
    return replaceLocalAddresses(removeFileKeys(html), async (path) => {
      const address = await this.pool.findAddress(path).catch(() => undefined);
      return address && escapeHtml(address);
    });
  }

  /** The path for `CoreFileProvider`. Fails when the file is not here. */
  async getFilePathByUrl(siteId: string, fileUrl: string): Promise<string> {
    return this.findPath(siteId, await this.pool.identify(siteId, fileUrl));
  }

  /** Resolves when the files are queued, not when they are here: see `waitForFiles`. */
  async addFilesToQueue(
    siteId: string,
    files: readonly CoreDownloadableFile[],
    component?: string,
    componentId?: string | number,
  ): Promise<void> {
    const wanted = await Promise.all(
      files.map(({ fileurl, timemodified }) => this.pool.identify(siteId, fileurl, timemodified)),
    );
    await this.queue.addMissing(siteId, wanted, createLinks(component, componentId));
  }

  async addToQueueByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
  ): Promise<void> {
    const file = await this.pool.identify(siteId, fileUrl);
    await this.queue.addMissing(siteId, [file], createLinks(component, componentId));
  }

  /** Resolves when all files that the site has for the item are here, and fails when one could not be downloaded. */
  async waitForFiles(siteId: string, component: string, componentId: string | number): Promise<void> {
    await this.queue.downloadItem(siteId, createLink(component, componentId));
  }

  /**
   * For the row of a file: DOWNLOADED, STALE when the site has a newer one, IN_PROGRESS or NOT_ON_DEVICE.
   *
   * @param timemodified when the site last changed the file; 0 when that is not known
   */
  async getFileState(siteId: string, fileUrl: string, timemodified = 0): Promise<CoreDownloadStatus> {
    const file = await this.pool.identify(siteId, fileUrl, timemodified);
    if (this.progress.isGoingOn(fileKey({ siteId, ...file }))) {
      return CoreConstants.IN_PROGRESS;
    }
    const copy = await this.pool.find(siteId, file);
    if (!copy) {
      return CoreConstants.NOT_ON_DEVICE;
    }
    return isStale(copy, file) ? CoreConstants.STALE : CoreConstants.DOWNLOADED;
  }

  /** The site has this content as of `timemodified`. The copy follows, when there is one. */
  async renewCopy(siteId: string, fileUrl: string, content: Blob, timemodified: number): Promise<void> {
    const file = await this.pool.identify(siteId, fileUrl, timemodified);
    const copy = await this.pool.find(siteId, file);
    if (copy) {
      await this.storage.copy(content, copy.path);
      await this.pool.save({ ...file, siteId, path: copy.path, links: [] }, content.size);
    }
  }

  /** The next download fetches the file anew. The copy that is here stays until then. */
  async invalidateFileByUrl(siteId: string, fileUrl: string): Promise<void> {
    const { fileId } = await this.pool.identify(siteId, fileUrl);
    await this.pool.update(siteId, fileId, { stale: 1 });
  }

  /**
   * While the file is downloaded, whoever asked for it, `hear` gets the part that is here, from 0 to 1; and nothing when
   * the download has ended, whatever its outcome.
   */
  onFileProgress(siteId: string, fileUrl: string, hear: Progress): CoreEventObserver {
    let isWanted = true;
    let follower: CoreEventObserver | undefined;
    const follow = async () => {
      const file = await this.pool.identify(siteId, fileUrl);
      if (isWanted) {
        follower = this.progress.follow(fileKey({ siteId, ...file }), hear);
      }
    };
    follow().catch((error) => this.logger.warn('A download cannot be followed', error));
    return {
      off: () => {
        isWanted = false;
        follower?.off();
      },
    };
  }

  /** The same for all files of an item together. */
  onItemProgress(siteId: string, component: string, componentId: string | number, hear: Progress): CoreEventObserver {
    return this.progress.follow(itemKey(siteId, createLink(component, componentId)), hear);
  }

  /** Bytes that the item's files take here. */
  getFilesSize(siteId: string, component: string, componentId: string | number): Promise<number> {
    return this.pool.measure(siteId, createLink(component, componentId));
  }

  /** How much of these files is not here as the site has it. */
  async getMissingSize(siteId: string, files: readonly CoreDownloadableFile[]): Promise<CoreDownloadSize> {
    if (!files.length) {
      return { bytes: 0, isWhole: true };
    }
    const wanted = await Promise.all(
      files.map(async ({ fileurl, timemodified, filesize }) => ({
        filesize,
        // Of an archive only what it held is kept.
        places: await Promise.all([
          this.pool.identify(siteId, fileurl, timemodified),
          this.pool.identifyPackage(siteId, fileurl, timemodified),
        ]),
      })),
    );
    const copies = await this.pool.findAll(
      siteId,
      wanted.flatMap(({ places }) => places),
    );
    const isHere = (file: PoolFile) => {
      const copy = copies.get(file.fileId);
      return copy !== undefined && !isStale(copy, file);
    };
    const missing = wanted.filter(({ places }) => !places.some(isHere));
    const sizes = [...new Map(missing.map(({ places: [{ fileId }], filesize }) => [fileId, filesize])).values()];
    return {
      bytes: sizes.reduce<number>((sum, size = 0) => sum + size, 0),
      isWhole: !sizes.includes(undefined),
    };
  }

  /** Deletes the files of the item, but for those that other items show too. */
  async deleteFiles(siteId: string, component: string, componentId: string | number): Promise<void> {
    const link = createLink(component, componentId);
    await this.queue.removeItem(siteId, link);
    await this.pool.delete(siteId, link);
    this.queue.goOn();
  }

  /**
   * Stores the files in one folder, each under its `filepath` and `filename`, so that links among them work. Fails when
   * one could not be downloaded.
   *
   * @param packageUrl what `getPackageDirUrlByUrl` finds the folder by: the `url` of the module
   */
  async downloadPackage(
    siteId: string,
    packageUrl: string,
    files: readonly CoreDownloadableFile[],
    component: string,
    componentId: string | number,
  ): Promise<void> {
    await this.packages.download(siteId, packageUrl, files, createLink(component, componentId));
  }

  /** Stores what an archive holds in one folder, which `getPackageDirUrlByUrl` finds by the address of the archive. */
  async downloadArchive(
    siteId: string,
    archiveUrl: string,
    component: string,
    componentId: string | number,
    timemodified = 0,
  ): Promise<void> {
    await this.packages.downloadArchive(siteId, archiveUrl, timemodified, createLink(component, componentId));
  }

  /** The local address of the package's folder, to which a file's path is added. Fails when the package is not here. */
  async getPackageDirUrlByUrl(siteId: string, packageUrl: string): Promise<string> {
    return toLocalAddress(await this.findPath(siteId, await this.pool.identifyPackage(siteId, packageUrl)));
  }

  /** How far the download of each item of the site is. */
  getAllPackages(siteId: string): Promise<PoolPackageRow[]> {
    return this.packages.getAll(siteId);
  }

  getPackageStatus(siteId: string, component: string, componentId: string | number): Promise<CoreDownloadStatus> {
    return this.packages.getStatus(siteId, createLink(component, componentId));
  }

  /** As of when the site has given the item, in seconds; 0 when it was never downloaded. */
  getPackageDownloadTime(siteId: string, component: string, componentId: string | number): Promise<number> {
    return this.packages.getDownloadTime(siteId, createLink(component, componentId));
  }

  async setPackageStatus(
    siteId: string,
    component: string,
    componentId: string | number,
    status: CoreDownloadStatus,
    time?: number,
  ): Promise<void> {
    await this.packages.setStatus(siteId, createLink(component, componentId), status, time);
  }

  /** After the site's downloads were deleted: no package counts as downloaded any more. */
  async clearAllPackagesStatus(siteId: string): Promise<void> {
    const packages = await this.packages.getAll(siteId);
    await this.packages.clearStatuses(siteId);
    const cleared: CorePackagesCleared = { packages };
    this.events.trigger(CoreFilepoolProvider.PACKAGES_CLEARED, cleared, siteId);
  }

  /** After the site's downloads were deleted: forgets its files, those that still wait too. */
  async clearFilepool(siteId: string): Promise<void> {
    await Promise.all([this.queue.clear(siteId), this.pool.clear(siteId)]);
  }

  /** For the upgrade: the previous app stored some files without their extension. */
  fillMissingExtensionInFiles(siteId: string): Promise<void> {
    return this.pool.fillMissingExtensions(siteId);
  }

  /** The same for the files that still wait in the queue, of all sites. */
  treatExtensionInQueue(): Promise<void> {
    return this.queue.fillMissingExtensions();
  }

  /** The site shows what this device cannot. */
  private async findShownPath(siteId: string, file: PoolFile): Promise<string | undefined> {
    try {
      return (await this.pool.findPath(siteId, file)) ?? (await this.pool.find(siteId, file))?.path;
    } catch (error) {
      this.logger.warn('The stored files cannot be read', error);
      return undefined;
    }
  }

  /** What is shown is linked to its item, and downloaded when it is wanted or when the copy is outdated. */
  private async keepCurrent(
    siteId: string,
    file: PoolFile,
    links: readonly PoolLink[],
    isWanted: boolean,
  ): Promise<void> {
    await this.init.afterFirstPage();
    const site = await this.sites.getSite(siteId);
    const copy = await this.pool.find(siteId, file);
    const isMissing = copy ? isStale(copy, file) && !this.network.limited() : isWanted;
    if (copy && !isMissing) {
      await this.pool.link(siteId, [file], links);
    } else if (isMissing && (file.isexternalfile ? !this.queue.isRefused(siteId, file) : site.canDownloadFiles())) {
      await this.queue.addMissing(siteId, [file], links);
    }
  }

  private async findPath(siteId: string, file: PoolFile): Promise<string> {
    const copy = await this.pool.find(siteId, file);
    if (!copy) {
      throw new CoreError('local', '', 'filenothere');
    }
    return copy.path;
  }
}

function createLink(component: string, componentId: string | number): PoolLink {
  return { component, componentId: String(componentId) };
}

/** When the site says nothing, an older copy is better than nothing. */
function serveAnyway<Copy>(copy?: Copy): (error: unknown) => Copy {
  return (error) => {
    if (copy && CoreError.isSilence(error)) {
      return copy;
    }
    throw error;
  };
}
