import type { CoreLocalFileEntry } from '@core/services/files.records';

/** Files that other apps have handed to this one. They wait in an inbox until a site is chosen for them. */
export abstract class CoreSharedFilesProvider {
  /** The next file of the inbox. Fails when there is none. */
  abstract checkIOSNewFiles(): Promise<CoreLocalFileEntry>;

  abstract deleteInboxFile(entry: CoreLocalFileEntry): Promise<void>;

  abstract getSiteSharedFilesDirPath(siteId: string): string;

  /**
   * The files and folders of one folder. With `mimetypes`, files of other types are left out.
   *
   * @param path below the site's folder of shared files; empty for that folder itself
   */
  abstract getSiteSharedFiles(
    siteId: string,
    path: string,
    mimetypes?: readonly string[],
  ): Promise<CoreLocalFileEntry[]>;

  /** Moves the file to the site, in place of one that has the name. */
  abstract storeFileInSite(entry: CoreLocalFileEntry, newName: string, siteId: string): Promise<void>;
}
