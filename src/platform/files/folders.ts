declare global {
  // Parts of the browser's private file system that TypeScript's DOM library lacks. Sync handles exist in workers only.
  interface FileSystemFileHandle {
    createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>;
    /** Some browsers know no `move(name)`. */
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  }

  interface FileSystemSyncAccessHandle {
    write(data: BufferSource, options: { at: number }): number;
    truncate(size: number): void;
    flush(): void;
    close(): void;
  }
}

interface OpenOptions {
  readonly create?: boolean;
}

/** Marks a file that is still being written, or was when the app was closed. */
export const UNFINISHED = '.~part';

/** What lies in this folder is deleted at the next start. */
export const TEMPORARY = 'tmp';

/** Name of the error when the browser keeps nothing for the app, as in some private windows. */
export const REFUSED = 'SecurityError';

/** The names on the way to a file. Refuses a path that could lead out of its folder. */
export function splitPath(path: string): string[] {
  const names = path.split('/');
  if (names.some((name) => ['', '.', '..'].includes(name))) {
    throw new Error(`"${path}" is no path of a file`);
  }
  return names;
}

export async function openFolder(names: readonly string[], options?: OpenOptions): Promise<FileSystemDirectoryHandle> {
  let folder = await openRoot();
  for (const name of names) {
    folder = await folder.getDirectoryHandle(name, options);
  }
  return folder;
}

export async function openFile(path: string, options?: OpenOptions): Promise<FileSystemFileHandle> {
  const names = splitPath(path);
  const folder = await openFolder(names.slice(0, -1), options);
  return folder.getFileHandle(names.at(-1)!, options);
}

export async function isStorageRefused(): Promise<boolean> {
  try {
    await openRoot();
    return false;
  } catch {
    return true;
  }
}

/** Browsers refuse it with several errors, and some do not have it. */
async function openRoot(): Promise<FileSystemDirectoryHandle> {
  try {
    return await navigator.storage.getDirectory();
  } catch (error) {
    throw new DOMException(`The browser keeps no files for the app: ${(error as Error).message}`, REFUSED);
  }
}
