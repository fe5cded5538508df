import { serve } from '../remote/serve';
import { openFile, openFolder, splitPath } from './folders';

const operations = { write };

export type FileOperations = typeof operations;

// One after another: several files written at once in one worker can hang for good.
serve(self, Promise.resolve(operations));

/** Writes to a part file first, so that a file that was broken off is never taken for a whole one. */
async function write(path: string, data: Blob): Promise<void> {
  const part = await openFile(`${path}.part`, { create: true });
  try {
    await fill(part, data.stream());
    await part.move(splitPath(path).at(-1)!);
  } catch (error) {
    const folder = await openFolder(splitPath(path).slice(0, -1));
    await folder.removeEntry(part.name);
    throw error;
  }
}

async function fill(handle: FileSystemFileHandle, stream: ReadableStream<BufferSource>): Promise<void> {
  const file = await handle.createSyncAccessHandle();
  try {
    file.truncate(0);
    let size = 0;
    const reader = stream.getReader();
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      size += file.write(chunk.value, { at: size });
    }
    file.flush();
  } finally {
    file.close();
  }
}
