import { serve } from '../remote/serve';
import { download } from './download';
import { extract } from './extract';
import { replaceFile } from './replace-file';

const operations = {
  async write(path: string, data: Blob): Promise<void> {
    await replaceFile(path, data.stream());
  },
  download,
  extract,
};

export type FileOperations = typeof operations;

// One after another: several files written at once in one worker can hang for good.
serve(self, operations);
