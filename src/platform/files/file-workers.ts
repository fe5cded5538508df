/*
 * Lends workers to jobs and keeps them afterwards, so that later jobs need not wait for a start.
 * `use` takes an idle worker, starts one while there are fewer than `most`, or else waits in line.
 * When the job ends, even by failing, the worker goes to the first in line or becomes idle. One
 * that breaks leaves both sets through the callback given to `startFileWorker`.
 */
import { type Remote, connect } from '../remote/connect';
import { WorkerPort } from '../remote/worker-port';
import type { FileOperations } from './files-worker';

type FileWorker = Remote<FileOperations>;

/** Workers for jobs that take long. Each does one at a time; whoever finds none waits in line. */
export class FileWorkers {
  private readonly all = new Set<FileWorker>();
  private readonly idle = new Set<FileWorker>();
  private readonly waiting = new Set<(worker: FileWorker) => void>();

  constructor(readonly most: number) {}

  /** Whoever is stopped while he waits in line leaves it at once. */
  async use<Result>(job: (worker: FileWorker) => Promise<Result>, stopped?: AbortSignal): Promise<Result> {
    const worker = await this.take(stopped);
    try {
      return await job(worker);
    } finally {
      this.giveBack(worker);
    }
  }

  private take(stopped?: AbortSignal): FileWorker | Promise<FileWorker> {
    for (const worker of this.idle) {
      this.idle.delete(worker);
      return worker;
    }
    return this.all.size < this.most ? this.start() : this.wait(stopped);
  }

  private wait(stopped?: AbortSignal): Promise<FileWorker> {
    return new Promise((resolve, reject) => {
      this.waiting.add(resolve);
      // `delete` gives false once a worker was handed over, so a later stop rejects nothing here.
      stopped?.addEventListener('abort', () => this.waiting.delete(resolve) && reject(stopped.reason));
    });
  }

  private giveBack(worker: FileWorker): void {
    // A worker that broke during its job is no longer in `all`, so the next in line gets a new
    // one.
    const isWorking = this.all.has(worker);
    const [next] = this.waiting;
    if (next) {
      this.waiting.delete(next);
      next(isWorking ? worker : this.start());
    } else if (isWorking) {
      this.idle.add(worker);
    }
  }

  private start(): FileWorker {
    const worker = startFileWorker(() => {
      this.all.delete(worker);
      this.idle.delete(worker);
    });
    this.all.add(worker);
    return worker;
  }
}

export function startFileWorker(onBroken: () => void): FileWorker {
  const make = () => new Worker(new URL('./files-worker', import.meta.url), { type: 'module' });
  return connect(new WorkerPort(make), onBroken);
}
