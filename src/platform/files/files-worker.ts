import { STARTED, serve } from '../remote/serve';
import { download } from './download';
import { extract, listArchive } from './extract';
import { JobChannel } from './job-channel';
import { replaceFile } from './replace-file';

const operations = {
  async write(path: string, data: Blob): Promise<void> {
    await replaceFile(path, data.stream());
  },
  /** The same for a file that may be large. */
  async copy(path: string, data: Blob, channelName: string): Promise<void> {
    const job = new JobChannel(channelName);
    try {
      const bytes = data.stream().pipeThrough(new TransformStream(), { signal: job.stopped.signal });
      await replaceFile(path, bytes, (size) => job.report(size / data.size));
    } finally {
      job.close();
    }
  },
  download,
  listArchive,
  extract,
};

export type FileOperations = typeof operations;

// One after another: several files written at once in one worker can hang for good.
serve(self, operations);
self.postMessage(STARTED);
