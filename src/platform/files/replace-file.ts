import { UNFINISHED, openFile, openFolder, splitPath } from './folders';

export type Bytes = ReadableStream<Uint8Array<ArrayBuffer>>;

/** The device takes no file of this name. */
export const NAME_ERROR = 'FileNameError';

/**
 * Writes the stream without holding it in memory, and gives its size. The file takes its name when it is whole, so that
 * one that was broken off is never taken for it. Runs in workers, in each of them one at a time: several at once can hang
 * for good.
 */
export async function replaceFile(path: string, stream: Bytes, onSize?: (size: number) => void): Promise<number> {
  const names = splitPath(path);
  const unfinished = await openFile(path + UNFINISHED, { create: true }).catch(nameError);
  try {
    const size = await fill(unfinished, stream, onSize);
    await unfinished.move(await openFolder(names.slice(0, -1)), names.at(-1)!);
    return size;
  } catch (error) {
    const folder = await openFolder(names.slice(0, -1));
    await folder.removeEntry(unfinished.name);
    throw error;
  }
}

/** The browser calls it by the name that broken connections have, too. */
function nameError(error: Error): never {
  throw error instanceof TypeError ? Object.assign(new Error(error.message), { name: NAME_ERROR }) : error;
}

export async function fill(
  handle: FileSystemFileHandle,
  stream: Bytes,
  onSize?: (size: number) => void,
): Promise<number> {
  const file = await handle.createSyncAccessHandle();
  try {
    file.truncate(0);
    let size = 0;
    const reader = stream.getReader();
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      writeAll(file, chunk.value, size);
      size += chunk.value.length;
      onSize?.(size);
    }
    file.flush();
    return size;
  } finally {
    file.close();
  }
}

export function writeAll(file: FileSystemSyncAccessHandle, bytes: Uint8Array<ArrayBuffer>, at: number): void {
  if (file.write(bytes, { at }) < bytes.length) {
    throw new DOMException('Not all of the file was written', 'QuotaExceededError');
  }
}
