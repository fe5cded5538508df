import type { CoreLocalFileEntry } from '@core/services/files.records';
import type { CoreFileLimits } from './fileuploader.records';

/** What the user is asked about uploads. */
export abstract class CoreFileUploaderHelperProvider {
  /** Lets the user choose or record a file. Fails with the reason when the limits refuse it. */
  abstract selectFile(limits?: CoreFileLimits): Promise<CoreLocalFileEntry>;

  /**
   * Resolves when the upload may go on, and fails when the user declines.
   *
   * @param size in bytes; -1 when it is not known
   * @param alwaysConfirm asks for small files too
   * @param allowOffline whether the upload may wait for a connection
   */
  abstract confirmUploadFile(size: number, alwaysConfirm?: boolean, allowOffline?: boolean): Promise<void>;
}
