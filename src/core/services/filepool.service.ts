import type { CoreDownloadStatus } from '@core/course/prefetch.records';
import type { CoreDownloadableFile } from './files.records';

/**
 * The files of each site that are kept on this device, filed under the feature (`component`) and the item
 * (`componentId`) that show them. Files that wait to be sent and files received from other apps are not among them.
 */
export abstract class CoreFilepoolProvider {
  /**
   * The local copy when there is one, else the remote address. For sources that are shown.
   *
   * @param timemodified when the site last changed the file; 0 when that is not known
   * @param isFirstDisplay false once the user taps or plays the file, which then is downloaded in the background
   * @param isMedia for pictures, posters and subtitles
   */
  abstract getSrcByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    timemodified?: number,
    isFirstDisplay?: boolean,
    isMedia?: boolean,
  ): Promise<string>;

  /** The same for links and downloads. */
  abstract getUrlByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    timemodified?: number,
    isFirstDisplay?: boolean,
    isMedia?: boolean,
  ): Promise<string>;

  /**
   * Resolves with the local address once the file is here.
   *
   * @param ignoreStale takes the local copy even when the site has a newer one
   */
  abstract downloadUrl(
    siteId: string,
    fileUrl: string,
    ignoreStale?: boolean,
    component?: string,
    componentId?: string | number,
  ): Promise<string>;

  /** The path for `CoreFileProvider`. Fails when the file is not here. */
  abstract getFilePathByUrl(siteId: string, fileUrl: string): Promise<string>;

  /** Resolves when the files are queued, not when they are here: see `waitForFiles`. */
  abstract addFilesToQueue(
    siteId: string,
    files: readonly CoreDownloadableFile[],
    component?: string,
    componentId?: string | number,
  ): Promise<void>;

  abstract addToQueueByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
  ): Promise<void>;

  /** Resolves when all queued files of the item are here, and fails when one could not be downloaded. */
  abstract waitForFiles(siteId: string, component: string, componentId: string | number): Promise<void>;

  /** Bytes that the item's files take here. */
  abstract getFilesSize(siteId: string, component: string, componentId: string | number): Promise<number>;

  abstract deleteFiles(siteId: string, component: string, componentId: string | number): Promise<void>;

  /**
   * Stores the files in one folder, each under its `filepath` and `filename`, so that links among them work. Fails when
   * one could not be downloaded.
   *
   * @param packageUrl what `getPackageDirUrlByUrl` finds the folder by: the `url` of the module
   */
  abstract downloadPackage(
    siteId: string,
    packageUrl: string,
    files: readonly CoreDownloadableFile[],
    component: string,
    componentId: string | number,
  ): Promise<void>;

  /** The local address of the package's folder, to which a file's path is added. Fails when the package is not here. */
  abstract getPackageDirUrlByUrl(siteId: string, packageUrl: string): Promise<string>;

  abstract getPackageStatus(
    siteId: string,
    component: string,
    componentId: string | number,
  ): Promise<CoreDownloadStatus>;

  abstract setPackageStatus(
    siteId: string,
    component: string,
    componentId: string | number,
    status: CoreDownloadStatus,
  ): Promise<void>;

  /** After the site's downloads were deleted: no package counts as downloaded any more. */
  abstract clearAllPackagesStatus(siteId: string): Promise<void>;

  /** After the site's downloads were deleted: forgets its files. */
  abstract clearFilepool(siteId: string): Promise<void>;

  /** For the upgrade: the previous app stored some files without their extension. */
  abstract fillMissingExtensionInFiles(siteId: string): Promise<void>;

  /** The same for the files that still wait in the queue, of all sites. */
  abstract treatExtensionInQueue(): Promise<void>;
}
