import { CoreFileProvider } from '@core/services/file.service';
import type { FileStorage } from '@platform/files/file-storage';
import { readFolder } from '@platform/files/read-folder';

/** Deletes the temporary files of earlier runs. Those of this one may belong to an open form. */
export async function deleteLeftovers(storage: FileStorage): Promise<void> {
  for (const [path, { lastModified }] of await readFolder(CoreFileProvider.TMPFOLDER, /^/)) {
    if (lastModified < performance.timeOrigin) {
      await storage.delete(`${CoreFileProvider.TMPFOLDER}/${path}`);
    }
  }
}
