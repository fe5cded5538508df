import type { CoreLocalFileEntry } from '@core/services/files.records';

/** What the user is asked about shared files. */
export abstract class CoreSharedFilesHelperProvider {
  /** Lets the user choose one of the site's shared files, to upload it. Fails when none is chosen. */
  abstract pickSharedFile(mimetypes?: readonly string[]): Promise<{ path: string; treated: false }>;

  /** Takes at most one file from the inbox, and asks for its site when there are several. */
  abstract searchIOSNewSharedFiles(): Promise<void>;

  /** Asks for another name when the site has a file of this one. */
  abstract storeSharedFileInSite(entry: CoreLocalFileEntry, siteId?: string): Promise<void>;
}
