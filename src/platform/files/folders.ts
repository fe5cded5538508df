interface OpenOptions {
  readonly create?: boolean;
}

/** The names on the way to a file. Refuses a path that could lead out of its folder. */
export function splitPath(path: string): string[] {
  const names = path.split('/');
  if (names.some((name) => ['', '.', '..'].includes(name))) {
    throw new Error(`"${path}" is no path of a file`);
  }
  return names;
}

export async function openFolder(names: readonly string[], options?: OpenOptions): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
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
