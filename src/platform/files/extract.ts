import { TEMPORARY, openFile, openFolder } from './folders';
import { type Bytes, fill, writeAll } from './replace-file';
import { ARCHIVE_ERROR, type ZipEntry, archiveError, openEntry, readEntries } from './zip';

/** So many files are made ready while one is written. Only one is open at a time. */
const AHEAD = 8;
/** Bytes. Larger files are not held in memory. */
const LARGE = 2 ** 20;

interface Unpacked {
  readonly entry: ZipEntry;
  readonly handle: FileSystemFileHandle;
  readonly content: Uint8Array<ArrayBuffer> | Bytes;
}

/** What the archive holds. Fails when the device has no room for it. */
export async function listArchive(archive: string): Promise<ZipEntry[]> {
  return blameArchive(async () => {
    const entries = await readEntries(await (await openFile(archive)).getFile());
    await requireRoom(entries.reduce((sum, { size }) => sum + size, 0));
    return entries;
  });
}

/** So that the rest of the app never finds the device full meanwhile. Some browsers tell any number of how much is left. */
async function requireRoom(size: number): Promise<void> {
  const folder = await openFolder([TEMPORARY], { create: true });
  const name = crypto.randomUUID();
  const file = await (await folder.getFileHandle(name, { create: true })).createSyncAccessHandle();
  try {
    file.truncate(size);
  } finally {
    file.close();
    await folder.removeEntry(name);
  }
}

/**
 * Unpacks these files of an archive into the folder, and gives the bytes written. Files that were broken off have their
 * names already, since renaming each would take as long again: the caller knows whether the folder is whole.
 */
export async function extract(archive: string, folder: string, entries: readonly ZipEntry[]): Promise<number> {
  return blameArchive(async () => {
    const zip = await (await openFile(archive)).getFile();
    return writeEntries(zip, entries, folder.split('/'));
  });
}

async function blameArchive<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    throw isOfArchive(error as Error) ? archiveError((error as Error).message) : error;
  }
}

async function writeEntries(zip: File, entries: readonly ZipEntry[], folder: readonly string[]): Promise<number> {
  const parents = new Map<string, Promise<FileSystemDirectoryHandle>>();
  const openParent = (names: readonly string[]) => {
    const path = names.join('/');
    const parent = parents.get(path) ?? openFolder([...folder, ...names], { create: true });
    parents.set(path, parent);
    return parent;
  };
  const makeReady = async (entry: ZipEntry): Promise<Unpacked> => {
    const stream = await openEntry(zip, entry);
    const parent = await openParent(entry.names.slice(0, -1));
    const handle = await parent.getFileHandle(entry.names.at(-1)!, { create: true });
    const isLarge = entry.size > LARGE;
    return { entry, handle, content: isLarge ? stream : new Uint8Array(await new Response(stream).arrayBuffer()) };
  };
  const ready: Promise<Unpacked>[] = [];
  let size = 0;
  try {
    for (let index = 0; index < entries.length; index++) {
      while (ready.length < AHEAD && index + ready.length < entries.length) {
        const next = makeReady(entries[index + ready.length]);
        // Its turn to fail comes later.
        next.catch(() => {});
        ready.push(next);
      }
      size += await write(await ready.shift()!);
    }
    return size;
  } finally {
    // When one fails, those after it must not make files in a folder that is deleted.
    await Promise.allSettled(ready);
  }
}

async function write({ entry, handle, content }: Unpacked): Promise<number> {
  const size = content instanceof Uint8Array ? await writeNew(handle, content) : await fill(handle, content);
  if (size !== entry.size) {
    throw archiveError(`"${entry.names.join('/')}" is broken`);
  }
  return size;
}

async function writeNew(handle: FileSystemFileHandle, content: Uint8Array<ArrayBuffer>): Promise<number> {
  const file = await handle.createSyncAccessHandle();
  try {
    writeAll(file, content, 0);
    return content.length;
  } finally {
    file.close();
  }
}

/** Names that no device takes, and bytes that cannot be unpacked. What else goes wrong is the fault of the storage. */
function isOfArchive({ name }: Error): boolean {
  return [ARCHIVE_ERROR, 'TypeError', 'RangeError', 'TypeMismatchError'].includes(name);
}
