import { Injectable, inject } from '@angular/core';
import { FileStorage } from '@platform/files/file-storage';
import { TEMPORARY } from '@platform/files/folders';
import { toLocalAddress } from '@platform/files/local-address';
import { toLocalEntry } from './file-entries';
import { makeNamesUnique } from './file-names';
import type { CoreLocalFileEntry } from './files.records';

/** The files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
@Injectable({ providedIn: 'root' })
export class CoreFileProvider {
  /** The folder for files that nobody needs after a restart. */
  static readonly TMPFOLDER = TEMPORARY;

  private readonly storage = inject(FileStorage);

  /** Without a file system nothing is kept, and pages show remote addresses. */
  isAvailable(): boolean {
    return this.storage.available;
  }

  /** Whether a link can open the folders of the app. Browsers keep them to themselves. */
  usesHTMLAPI(): boolean {
    return false;
  }

  /** The folder that holds all files of the app. */
  async getBasePath(): Promise<string> {
    return toLocalAddress('');
  }

  /** An estimate in bytes. Fails when the browser gives none. */
  async calculateFreeSpace(): Promise<number> {
    const { quota, usage } = await navigator.storage.estimate();
    if (quota === undefined || usage === undefined) {
      throw new Error('The browser does not tell how much room there is');
    }
    return Math.max(quota - usage, 0);
  }

  /** Fails when there is no such file. */
  async getFile(path: string): Promise<CoreLocalFileEntry> {
    await this.storage.read(path);
    return toLocalEntry(path);
  }

  /** The contents, with their `size`. */
  getFileObjectFromFileEntry(entry: CoreLocalFileEntry): Promise<File> {
    return this.storage.read(entry.fullPath);
  }

  /** Replaces the file that is there. */
  async writeFile(path: string, data: Blob | string): Promise<CoreLocalFileEntry> {
    await this.storage.write(path, data);
    return toLocalEntry(path);
  }

  /** The name itself when it is free, else a similar one. */
  async getUniqueNameInFolder(folder: string, fileName: string): Promise<string> {
    const taken = (await this.storage.list(folder)).map(({ name }) => name);
    return makeNamesUnique([fileName], taken)[0];
  }

  getFileAndDirectoryFromPath(path: string): { directory: string; name: string } {
    const end = path.lastIndexOf('/');
    return { directory: path.slice(0, Math.max(end, 0)), name: path.slice(end + 1) };
  }
}
