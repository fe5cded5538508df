import type { CoreDownloadableFile } from '@core/services/files.records';

/** What an item that waits to be sent remembers of its files. */
export interface CoreStoredFiles {
  /** Files of the site that stay attached. */
  readonly online: readonly CoreDownloadableFile[];
  /** Number of files kept on the device. */
  readonly offline: number;
}

/** Which files a form takes. */
export interface CoreFileLimits {
  /** In bytes. */
  readonly maxSize?: number;
  /** As the site lists them, or the group "image". */
  readonly acceptedTypes?: string;
  /** Whether a file can be chosen without a connection, because the form can be kept on the device. */
  readonly allowOffline?: boolean;
}
