import { Injectable } from '@angular/core';
import { useStorage } from '../device-error';
import type { Remote } from '../remote/connect';
import type { Downloaded } from './download';
import type { FileRequest } from './fetch-file';
import { FileWorkers, startFileWorker } from './file-workers';
import type { FileOperations } from './files-worker';
import { REFUSED, UNFINISHED, openFile, openFolder, splitPath } from './folders';
import { areFilesServed, whenFilesServed } from './served';

declare global {
  /** Set by the start page, by path. */
  var filesOfStart: Map<string, Promise<string>> | undefined;
}

export interface FileEntry {
  readonly name: string;
  /** False for a folder. */
  readonly isFile: boolean;
}

/** Something that changes this path or what lies below it. */
interface Job {
  readonly path: string;
  readonly ended: Promise<unknown>;
  readonly isDeletion: boolean;
  stop(): void;
}

/** Downloads and parts of archives at the same time. */
const MOST_JOBS = 4;
const MOST_READINGS = 10;

/** Files on this device. Paths have no leading slash: "sites/ID/downloads/report.pdf". */
@Injectable({ providedIn: 'root' })
export class FileStorage {
  readonly available: boolean = 'storage' in navigator && 'getDirectory' in navigator.storage;

  private readonly workers = new FileWorkers(MOST_JOBS);
  /** The user waits for a copy, which may not wait for downloads. */
  private readonly copiers = new FileWorkers(1);
  /** What may come from anywhere may come slowly, and keeps no other download waiting. */
  private readonly limited = new FileWorkers(1);
  private readonly jobs = new Set<Job>();
  private writer?: Remote<FileOperations>;

  /** Whether pages get the files by their local addresses already. */
  get served(): boolean {
    return areFilesServed();
  }

  whenServed(): Promise<void> {
    return whenFilesServed();
  }

  /** Replaces the file once the new one is whole. Fails with an `AbortError` while the path is being deleted. */
  write(path: string, data: Blob | string): Promise<void> {
    return this.follow(path, () => this.getWriter().write(path, new Blob([data])));
  }

  /** For a copy that will be wanted soon. Its worker takes longer to start than a photo to be copied. */
  prepareCopy(): void {
    void this.copiers.use(async () => undefined);
  }

  /**
   * As `write`, for a file that may be large. Fails with an `AbortError` when the path is deleted meanwhile.
   *
   * @param onProgress hears the part that is here, from 0 to 1
   */
  copy(data: Blob, path: string, onProgress?: (part: number) => void): Promise<void> {
    return this.run(this.copiers, path, (worker, channel) => worker.copy(path, data, channel), onProgress);
  }

  /**
   * Fetches a file. Replaces the file that is there once the new one is whole. Fails with an `AbortError` when the path
   * is deleted meanwhile.
   *
   * @param onProgress hears the part that is here, from 0 to 1
   */
  download(request: FileRequest, path: string, onProgress?: (part: number) => void): Promise<Downloaded> {
    const workers = request.largest ? this.limited : this.workers;
    return this.run(workers, path, (worker, channel) => worker.download(request, path, channel), onProgress);
  }

  /** Unpacks a zip file into a folder, and gives the bytes of all its files. After a failure nothing is left of it. */
  async extract(archive: string, folder: string): Promise<number> {
    await this.delete(folder);
    const { most } = this.workers;
    const unpack = async () => {
      const entries = await this.workers.use((worker) => worker.listArchive(archive));
      const length = Math.ceil(entries.length / most);
      const parts = Array.from({ length: most }, (_, share) => {
        const own = entries.slice(share * length, (share + 1) * length);
        return this.workers.use((worker) => worker.extract(archive, folder, own));
      });
      // The others must have ended before the folder is deleted.
      await Promise.allSettled(parts);
      return Promise.all(parts);
    };
    try {
      const sizes = await this.follow(folder, unpack);
      return sizes.reduce((sum, size) => sum + size, 0);
    } catch (error) {
      await this.delete(folder);
      throw error;
    }
  }

  /** Fails with a `NotFoundError` when there is no such file. */
  read(path: string): Promise<File> {
    return useStorage(async () => (await openFile(path)).getFile());
  }

  /** What stands in a small file. One that is replaced while it is read is read again. */
  async readText(path: string): Promise<string> {
    const begun = await takeBegun(path);
    if (begun !== undefined) {
      return begun;
    }
    for (let readings = 1; ; readings++) {
      const file = await this.read(path);
      try {
        return await file.text();
      } catch (error) {
        if (readings === MOST_READINGS) {
          throw error;
        }
      }
    }
  }

  /** What lies directly in the folder, in no order; nothing when there is no such folder. */
  list(folder: string): Promise<FileEntry[]> {
    return useStorage(async () => {
      const entries = await ifMissing([], async () => readEntries(await openFolder(splitPath(folder))));
      return entries
        .filter(({ name }) => !name.endsWith(UNFINISHED))
        .map(({ name, kind }) => ({ name, isFile: kind === 'file' }));
    });
  }

  /** Bytes of all files below the folder; 0 when there is none. */
  size(folder: string): Promise<number> {
    return useStorage(() => ifMissing(0, async () => measure(await openFolder(splitPath(folder)))));
  }

  /** Gives a file another path. Replaces what is there. */
  move(path: string, newPath: string): Promise<void> {
    return this.follow(newPath, async () => {
      const file = await openFile(path);
      const names = splitPath(newPath);
      await file.move(await openFolder(names.slice(0, -1), { create: true }), names.at(-1)!);
    });
  }

  /** Deletes a file or a folder with all in it, also what is still on its way. What is not there counts as deleted. */
  async delete(path: string): Promise<void> {
    const names = splitPath(path);
    const othersEnded = this.endJobs(path);
    const remove = async () => {
      await othersEnded;
      await ifMissing(undefined, async () => {
        const folder = await openFolder(names.slice(0, -1));
        await folder.removeEntry(names.at(-1)!, { recursive: true });
      });
    };
    // The browser deletes nothing in which something changes.
    await (this.findDeletion(path)?.ended ?? this.follow(path, remove, { isDeletion: true }));
  }

  /** Has a worker of its own do what takes long. The worker tells through the channel how far it is. */
  private run<Result>(
    workers: FileWorkers,
    path: string,
    work: (worker: Remote<FileOperations>, channelName: string) => Promise<Result>,
    onProgress?: (part: number) => void,
  ): Promise<Result> {
    const channel = new BroadcastChannel(`job ${crypto.randomUUID()}`);
    const stopped = new AbortController();
    const stop = () => {
      stopped.abort(new DOMException('The file was deleted before it came', 'AbortError'));
      channel.postMessage('stop');
    };
    // The worker may not have listened yet when it was told to stop.
    channel.onmessage = ({ data }) => (stopped.signal.aborted ? stop() : onProgress?.(data));
    const begin = () => workers.use((worker) => work(worker, channel.name), stopped.signal);
    return this.follow(path, begin, { stop }).finally(() => channel.close());
  }

  private async follow<Result>(
    path: string,
    begin: () => Promise<Result>,
    { stop = () => {}, isDeletion = false } = {},
  ): Promise<Result> {
    if (this.findDeletion(path)) {
      throw new DOMException('The file is deleted with its folder', 'AbortError');
    }
    const ended = useStorage(begin);
    const job: Job = { path, ended, isDeletion, stop };
    this.jobs.add(job);
    try {
      return await ended;
    } finally {
      this.jobs.delete(job);
    }
  }

  /** What deletes this path, alone or with a folder around it. */
  private findDeletion(path: string): Job | undefined {
    return [...this.jobs].find((job) => job.isDeletion && isWithin(path, job.path));
  }

  /** Breaks off what is on its way to this path or below it. */
  async endJobs(path: string): Promise<void> {
    const jobs = [...this.jobs].filter((job) => isWithin(job.path, path));
    jobs.forEach((job) => job.stop());
    await Promise.allSettled(jobs.map(({ ended }) => ended));
  }

  private getWriter(): Remote<FileOperations> {
    return (this.writer ??= startFileWorker(() => (this.writer = undefined)));
  }
}

/** What the start page has begun to read. Where that failed nothing, so that the reason is found anew. */
async function takeBegun(path: string): Promise<string | undefined> {
  const text = globalThis.filesOfStart?.get(path);
  globalThis.filesOfStart?.delete(path);
  try {
    return await text;
  } catch (error) {
    if ((error as Error).name === 'NotFoundError') {
      throw error;
    }
    return undefined;
  }
}

function isWithin(path: string, folder: string): boolean {
  return `${path}/`.startsWith(`${folder}/`);
}

async function readEntries(folder: FileSystemDirectoryHandle): Promise<FileSystemHandle[]> {
  const entries: FileSystemHandle[] = [];
  for await (const entry of folder.values()) {
    entries.push(entry);
  }
  return entries;
}

async function measure(folder: FileSystemDirectoryHandle): Promise<number> {
  const sizes = (await readEntries(folder)).map((entry) =>
    // Files may go while the others are measured.
    ifMissing(0, async () =>
      entry instanceof FileSystemDirectoryHandle
        ? measure(entry)
        : (await (entry as FileSystemFileHandle).getFile()).size,
    ),
  );
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

async function ifMissing<Result>(otherwise: Result, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    // A browser that keeps nothing has nothing.
    if (['NotFoundError', REFUSED].includes((error as Error).name)) {
      return otherwise;
    }
    throw error;
  }
}
