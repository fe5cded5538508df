import { serve } from '../remote/serve';
import { UNFINISHED, openFile, openFolder, splitPath } from './folders';

const operations = { write };

export type FileOperations = typeof operations;

// One after another: several files written at once in one worker can hang for good.
serve(self, operations);

/** Renames the file when it is whole, so that one that was broken off is never taken for it. */
async function write(path: string, data: Blob): Promise<void> {
  const names = splitPath(path);
  const unfinished = await openFile(path + UNFINISHED, { create: true });
  try {
    await fill(unfinished, data.stream());
    await unfinished.move(names.at(-1)!);
  } catch (error) {
    const folder = await openFolder(names.slice(0, -1));
    await folder.removeEntry(unfinished.name);
    throw error;
  }
}

async function fill(handle: FileSystemFileHandle, stream: ReadableStream<Uint8Array<ArrayBuffer>>): Promise<void> {
  const file = await handle.createSyncAccessHandle();
  try {
    file.truncate(0);
    let size = 0;
    const reader = stream.getReader();
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      const written = file.write(chunk.value, { at: size });
      if (written < chunk.value.length) {
        throw new DOMException('Not all of the file was written', 'QuotaExceededError');
      }
      size += written;
    }
    file.flush();
  } finally {
    file.close();
  }
}
