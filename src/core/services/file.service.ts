import type { CoreLocalFileEntry } from './files.records';

/** The files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
export abstract class CoreFileProvider {
  /** The folder for files that nobody needs after a restart. */
  static readonly TMPFOLDER = 'tmp';

  /** Without a file system nothing is kept, and pages show remote addresses. */
  abstract isAvailable(): boolean;

  /** Whether a link can open the files: so on computers. */
  abstract usesHTMLAPI(): boolean;

  /** The folder that holds all files of the app. */
  abstract getBasePath(): Promise<string>;

  /** An estimate in bytes. Fails when the browser gives none. */
  abstract calculateFreeSpace(): Promise<number>;

  /** Fails when there is no such file. */
  abstract getFile(path: string): Promise<CoreLocalFileEntry>;

  /** The contents, with their `size`. */
  abstract getFileObjectFromFileEntry(entry: CoreLocalFileEntry): Promise<File>;

  /** Replaces the file that is there. */
  abstract writeFile(path: string, data: Blob | string): Promise<CoreLocalFileEntry>;

  /** The name itself when it is free, else a similar one. */
  abstract getUniqueNameInFolder(folder: string, fileName: string): Promise<string>;

  abstract getFileAndDirectoryFromPath(path: string): { directory: string; name: string };
}
