import { UNFINISHED, openFile, openFolder, splitPath } from './folders';

export type Bytes = ReadableStream<Uint8Array<ArrayBuffer>>;

/** In bytes. */
const PART = 2 ** 18;
/** Lent to one stream after the other. */
let memory = new ArrayBuffer(PART);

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
    for await (const part of readParts(stream)) {
      writeAll(file, part, size);
      size += part.length;
      onSize?.(size);
    }
    file.flush();
    return size;
  } finally {
    file.close();
  }
}

/** Each part holds until the next one is asked for: those of a download lie in the same memory, one after the other. */
async function* readParts(stream: Bytes): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  let reader;
  try {
    reader = stream.getReader({ mode: 'byob' });
  } catch {
    // What is unpacked comes in parts of its own.
    const others = stream.getReader();
    for (let chunk = await others.read(); !chunk.done; chunk = await others.read()) {
      yield chunk.value;
    }
    return;
  }
  for (;;) {
    // A stream that has failed keeps what it was lent.
    const { value, done } = await reader.read(new Uint8Array(memory.byteLength ? memory : new ArrayBuffer(PART)));
    if (value) {
      memory = value.buffer;
      yield value;
    }
    if (done) {
      return;
    }
  }
}

export function writeAll(file: FileSystemSyncAccessHandle, bytes: Uint8Array<ArrayBuffer>, at: number): void {
  if (file.write(bytes, { at }) < bytes.length) {
    throw new DOMException('Not all of the file was written', 'QuotaExceededError');
  }
}
