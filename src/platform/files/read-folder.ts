import { REFUSED, UNFINISHED, openFolder, splitPath } from './folders';

/**
 * All files below the folder whose names match, by their paths inside it; none when there is no such folder. Much faster
 * than one by one.
 */
export async function readFolder(path: string, names: RegExp): Promise<Map<string, File>> {
  try {
    return new Map(await readFiles(await openFolder(splitPath(path)), '', names));
  } catch (error) {
    if (['NotFoundError', REFUSED].includes((error as Error).name)) {
      return new Map();
    }
    throw error;
  }
}

async function readFiles(folder: FileSystemDirectoryHandle, path: string, names: RegExp): Promise<[string, File][]> {
  const found: Promise<[string, File][]>[] = [];
  for await (const entry of folder.values()) {
    if (entry instanceof FileSystemDirectoryHandle) {
      found.push(readFiles(entry, `${path}${entry.name}/`, names));
    } else if (names.test(entry.name) && !entry.name.endsWith(UNFINISHED)) {
      found.push((entry as FileSystemFileHandle).getFile().then((file) => [[path + entry.name, file]]));
    }
  }
  return (await Promise.all(found)).flat();
}
