import { Injectable } from '@angular/core';
import { useStorage } from '../device-error';
import { type Remote, connect } from '../remote/connect';
import type { FileOperations } from './files-worker';
import { REFUSED, UNFINISHED, openFile, openFolder, splitPath } from './folders';

export interface FileEntry {
  readonly name: string;
  /** False for a folder. */
  readonly isFile: boolean;
}

/** Files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
@Injectable({ providedIn: 'root' })
export class FileStorage {
  readonly available: boolean = 'storage' in navigator && 'getDirectory' in navigator.storage;

  private writer?: Remote<FileOperations>;

  /** Replaces the file once the new one is whole. */
  write(path: string, data: Blob | string): Promise<void> {
    return useStorage(() => this.getWriter().write(path, new Blob([data])));
  }

  /** Fails with a `NotFoundError` when there is no such file. */
  read(path: string): Promise<File> {
    return useStorage(async () => (await openFile(path)).getFile());
  }

  /** What lies directly in the folder, in no order; nothing when there is no such folder. */
  list(folder: string): Promise<FileEntry[]> {
    return useStorage(async () => {
      const entries = await ifMissing([], async () => readEntries(await openFolder(splitPath(folder))));
      return entries
        .filter(({ name }) => !name.endsWith(UNFINISHED))
        .map(({ name, kind }) => ({ name, isFile: kind === 'file' }));
    });
  }

  /** Bytes of all files below the folder; 0 when there is none. */
  size(folder: string): Promise<number> {
    return useStorage(() => ifMissing(0, async () => measure(await openFolder(splitPath(folder)))));
  }

  /** Gives a file another path. Replaces what is there. */
  move(path: string, newPath: string): Promise<void> {
    return useStorage(async () => {
      const file = await openFile(path);
      const names = splitPath(newPath);
      await file.move(await openFolder(names.slice(0, -1), { create: true }), names.at(-1)!);
    });
  }

  /** Deletes a file or a folder with all in it. What is not there counts as deleted. */
  delete(path: string): Promise<void> {
    const names = splitPath(path);
    return useStorage(() =>
      ifMissing(undefined, async () => {
        const folder = await openFolder(names.slice(0, -1));
        await folder.removeEntry(names.at(-1)!, { recursive: true });
      }),
    );
  }

  private getWriter(): Remote<FileOperations> {
    this.writer ??= connect<FileOperations>(
      new Worker(new URL('./files-worker', import.meta.url), { type: 'module' }),
      () => (this.writer = undefined),
    );
    return this.writer;
  }
}

async function readEntries(folder: FileSystemDirectoryHandle): Promise<FileSystemHandle[]> {
  const entries: FileSystemHandle[] = [];
  for await (const entry of folder.values()) {
    entries.push(entry);
  }
  return entries;
}

async function measure(folder: FileSystemDirectoryHandle): Promise<number> {
  const sizes = (await readEntries(folder)).map((entry) =>
    // Files may go while the others are measured.
    ifMissing(0, async () =>
      entry instanceof FileSystemDirectoryHandle
        ? measure(entry)
        : (await (entry as FileSystemFileHandle).getFile()).size,
    ),
  );
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

async function ifMissing<Result>(otherwise: Result, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    // A browser that keeps nothing has nothing.
    if (['NotFoundError', REFUSED].includes((error as Error).name)) {
      return otherwise;
    }
    throw error;
  }
}
