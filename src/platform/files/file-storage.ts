import { Injectable } from '@angular/core';

/** Files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
@Injectable({ providedIn: 'root' })
export class FileStorage {
  readonly available: boolean = false;

  write(path: string, data: Blob | string): Promise<void> {
    throw new Error(`not built ${path} ${data}`);
  }

  /** Fails with a `NotFoundError` when there is no such file. */
  read(path: string): Promise<File> {
    throw new Error(`not built ${path}`);
  }

  /** Bytes of all files below the folder; 0 when there is none. */
  size(folder: string): Promise<number> {
    throw new Error(`not built ${folder}`);
  }

  /** Deletes a file or a folder with all in it. What is not there counts as deleted. */
  delete(path: string): Promise<void> {
    throw new Error(`not built ${path}`);
  }
}
