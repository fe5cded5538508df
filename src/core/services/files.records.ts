import type { SiteFile } from '@contract/common';

/** A file that the file pool can fetch. Files found in site HTML have no more than these three fields. */
export type CoreDownloadableFile = Pick<SiteFile, 'fileurl' | 'filename' | 'filepath'> & Partial<SiteFile>;

/** A file or folder on the device. */
export interface CoreLocalFileEntry {
  readonly name: string;
  readonly fullPath: string;
  readonly isFile: boolean;
  /** Set when the file waits here to be sent with its item; missing when the user has only just chosen it. */
  readonly offline?: boolean;
  /** The address at which a page can show it. */
  toURL(): string;
}

/** An attached file. Only those on the device have a `name`. */
export type CoreFileEntry = CoreDownloadableFile | CoreLocalFileEntry;
