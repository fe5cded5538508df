import { Injectable } from '@angular/core';
import { toStorageError } from '../device-error';
import { type Remote, connect } from '../remote/connect';
import type { FileOperations } from './files-worker';
import { openFile, openFolder, splitPath } from './folders';

/** Files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
@Injectable({ providedIn: 'root' })
export class FileStorage {
  readonly available: boolean = 'storage' in navigator && 'getDirectory' in navigator.storage;

  private writer?: Remote<FileOperations>;

  async write(path: string, data: Blob | string): Promise<void> {
    this.writer ??= connect<FileOperations>(new Worker(new URL('./files-worker', import.meta.url), { type: 'module' }));
    try {
      await this.writer.write(path, new Blob([data]));
    } catch (error) {
      throw toStorageError(error);
    }
  }

  /** Fails with a `NotFoundError` when there is no such file. */
  async read(path: string): Promise<File> {
    return (await openFile(path)).getFile();
  }

  /** Bytes of all files below the folder; 0 when there is none. */
  async size(folder: string): Promise<number> {
    try {
      return await measure(await openFolder(splitPath(folder)));
    } catch (error) {
      return ignoreMissing(error, 0);
    }
  }

  /** Deletes a file or a folder with all in it. What is not there counts as deleted. */
  async delete(path: string): Promise<void> {
    const names = splitPath(path);
    try {
      const folder = await openFolder(names.slice(0, -1));
      await folder.removeEntry(names.at(-1)!, { recursive: true });
    } catch (error) {
      ignoreMissing(error, undefined);
    }
  }
}

async function measure(folder: FileSystemDirectoryHandle): Promise<number> {
  const sizes: Promise<number>[] = [];
  for await (const handle of folder.values()) {
    sizes.push(
      handle instanceof FileSystemDirectoryHandle
        ? measure(handle)
        : (handle as FileSystemFileHandle).getFile().then(({ size }) => size),
    );
  }
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

function ignoreMissing<Result>(error: unknown, result: Result): Result {
  if ((error as Error).name !== 'NotFoundError') {
    throw error;
  }
  return result;
}
