import type { CoreFileEntry, CoreLocalFileEntry } from '@core/services/files.records';
import type { CoreStoredFiles } from './fileuploader.records';

/**
 * The files of a form on their way to the site. Those of an item that waits to be sent are kept in a folder of their own,
 * apart from downloads. The item's feature names it by ids, never by typed text: "mod_forum/12/reply-34".
 */
export abstract class CoreFileUploaderProvider {
  /**
   * Puts all files, those of the site too, into one new draft area and resolves with its item id. Fails when one of them
   * fails.
   */
  abstract uploadFiles(files: readonly CoreFileEntry[], siteId: string): Promise<number>;

  /** Afterwards the folder holds exactly the device files of the list. */
  abstract storeFiles(folder: string, files: readonly CoreFileEntry[], siteId: string): Promise<CoreStoredFiles>;

  /** Each with `offline` set; none when there is no such folder. */
  abstract getStoredFiles(folder: string, siteId: string): Promise<CoreLocalFileEntry[]>;

  abstract deleteStoredFiles(folder: string, siteId: string): Promise<void>;

  /** Deletes what the user chose for a form that was left or sent. Files of the site and stored ones stay. */
  abstract clearTmpFiles(files: readonly CoreFileEntry[]): Promise<void>;

  /** Whether a file was added, removed or replaced. */
  abstract areFileListDifferent(files: readonly CoreFileEntry[], others: readonly CoreFileEntry[]): boolean;

  /** The error to show when the file is of another type; nothing when it is accepted. */
  abstract isInvalidMimetype(mimetypes: readonly string[] | undefined, path: string): string | undefined;
}
