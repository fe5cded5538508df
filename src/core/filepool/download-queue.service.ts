import { Injectable, effect, inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { inLines } from '@core/services/in-lines';
import { joinFailures } from '@core/services/join-failures';
import { settleAll } from '@core/services/settle-all';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { FileStorage } from '@platform/files/file-storage';
import { Network } from '@platform/network';
import { TabOwner } from '@platform/tab-owner';
import { CoreDownloadProgress } from './download-progress.service';
import { CoreDownloads, fileKey, itemKey } from './downloads.service';
import { addExtension } from './file-address';
import { type PoolFile, type PoolFileRow, type PoolJob, type PoolLink, QUEUE } from './filepool.tables';
import { isPassingFailure } from './passing-failure';
import { CorePoolFiles, isStale } from './pool-files.service';

/** Files of the site at the same time. One more worker is free for what the user waits for. */
const LINES = 3;
/** The same for other servers, which may be slow on purpose. */
const LINES_OF_OTHERS = 1;
/** Milliseconds after which a site is tried again. They double each time. */
const PAUSE = { first: 5000, longest: 10 * 60_000 };

type Row = Omit<PoolJob, 'links'> & { readonly links: string };

/** Files that are downloaded one by one in the background. They wait in the app's database, also when it is closed. */
@Injectable({ providedIn: 'root' })
export class CoreDownloadQueue {
  private readonly database = inject(CoreAppProvider).getDB();
  private readonly downloads = inject(CoreDownloads);
  private readonly events = inject(CoreEventsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreDownloadQueue');
  private readonly network = inject(Network);
  private readonly pool = inject(CorePoolFiles);
  private readonly progress = inject(CoreDownloadProgress);
  private readonly storage = inject(FileStorage);
  private readonly tabOwner = inject(TabOwner);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);

  /** Those that the lines are at, and whether they are of other servers. */
  private readonly taken = new Map<string, boolean>();
  private readonly pausedSites = new Set<string>();
  /** The next pause of each site that was not reached lately. */
  private readonly pauses = new Map<string, number>();
  /** Files of other servers that did not come since the app started, or had no room. What never comes is stored. */
  private readonly refused = new Set<string>();
  /** Why files of an item did not come, until somebody asks. */
  private readonly failures = new Map<string, readonly unknown[]>();
  private filling = Promise.resolve();

  constructor() {
    this.database.createTablesFromSchema([QUEUE]);
    this.events.on(CoreEventsProvider.LOGIN, () => this.goOn());
    effect(() => {
      if (this.mayWork()) {
        this.goOn();
      }
    });
    // The other tab goes on with the files that were begun here.
    this.tabOwner.onTaken(() => this.storage.endJobs('sites'));
  }

  /** Queues those that are not here as the site has them. A file of a package says where it must lie. */
  async addMissing(
    siteId: string,
    files: readonly (PoolFile & { readonly path?: string })[],
    links: readonly PoolLink[],
  ): Promise<void> {
    // What went wrong before does not count any more.
    links.forEach((link) => this.failures.delete(itemKey(siteId, link)));
    const readable = files.filter(({ url }) => !this.urlUtils.isThemeImageUrl(url));
    const copies = await this.pool.findAll(siteId, readable);
    const missing: PoolJob[] = [];
    for (const file of readable) {
      const copy = copies.get(file.fileId);
      if (!copy || isStale(copy, file) || !(await this.pool.place(siteId, copy, file.path))) {
        const path = file.path ?? copy?.path ?? this.pool.getPath(siteId, file);
        missing.push({ ...file, siteId, path, links });
      }
    }
    await this.pool.link(siteId, [...copies.values()], links);
    if (missing.length) {
      await this.add(missing);
    }
  }

  private async add(jobs: readonly PoolJob[]): Promise<void> {
    const waiting = await this.findWaiting(jobs);
    const rows = jobs.map((job): Row => {
      const links = [...job.links, ...(waiting.get(fileKey(job))?.links ?? [])];
      return { ...job, links: JSON.stringify(links) };
    });
    await this.database.insertRecords(QUEUE.name, rows);
    this.fill();
  }

  /** Whether another server refused the file. It is not asked again at each display. */
  isRefused(siteId: string, { fileId }: PoolFile): boolean {
    return this.refused.has(fileKey({ siteId, fileId }));
  }

  /** For what the user waits for: now, and not again when it fails. Gives the copy. */
  async fetch(siteId: string, file: PoolFile, links: readonly PoolLink[]): Promise<PoolFileRow> {
    const copy = await this.pool.find(siteId, file);
    if (copy && !isStale(copy, file)) {
      await this.pool.link(siteId, [file], links);
      return copy;
    }
    const job = { ...file, siteId, links, path: copy?.path ?? this.pool.getPath(siteId, file) };
    await this.downloads.download(job);
    await this.remove(job);
    return (await this.pool.find(siteId, file))!;
  }

  /**
   * Downloads what the item still lacks. Fails when a file did not come. What may come later stays in the queue, as do
   * files of other servers: an item is here without them.
   */
  async downloadItem(siteId: string, link: PoolLink): Promise<void> {
    const item = itemKey(siteId, link);
    const jobs = (await this.read(siteId)).filter(
      ({ isexternalfile, links }) => !isexternalfile && links.some((own) => itemKey(siteId, own) === item),
    );
    jobs.forEach((job) => this.progress.begin(fileKey(job), [item]));
    try {
      await inLines(jobs, LINES, async (job) => {
        // A line of the queue may have been faster.
        if (await this.database.countRecords(QUEUE.name, { siteId, fileId: job.fileId })) {
          await this.treat(job);
        }
        this.progress.end(fileKey(job));
      });
    } finally {
      jobs.forEach((job) => this.progress.end(fileKey(job)));
    }
    const failures = this.failures.get(item);
    this.failures.delete(item);
    if (failures) {
      throw joinFailures(failures);
    }
  }

  /** Drops what the item still waits for, but for files that others wait for too. */
  async removeItem(siteId: string, link: PoolLink): Promise<void> {
    const item = itemKey(siteId, link);
    const jobs = await this.read(siteId);
    const own = jobs.filter(({ links }) => links.length && links.every((other) => itemKey(siteId, other) === item));
    await settleAll(own.map((job) => this.remove(job)));
    await settleAll(own.map(({ path }) => this.storage.endJobs(path)));
  }

  async clear(siteId: string): Promise<void> {
    await this.database.deleteRecords(QUEUE.name, { siteId });
    this.goOn();
  }

  /** Tries again at once what had to wait. */
  goOn(): void {
    this.pausedSites.clear();
    this.fill();
  }

  /** The previous app kept some files without their extension. */
  async fillMissingExtensions(): Promise<void> {
    for (const { siteId, fileId, path, url } of await this.database.getAllRecords<Row>(QUEUE.name)) {
      if (path) {
        await this.database.updateRecords(QUEUE.name, { path: addExtension(path, url) }, { siteId, fileId });
      }
    }
  }

  /** Another tab that has the databases goes on there. */
  private mayWork(): boolean {
    return this.network.online() && this.tabOwner.state() === 'owner';
  }

  /** Gives work to the lines that have none. */
  private fill(): void {
    this.filling = this.filling
      .then(() => this.takeNext())
      .catch((error) => this.logger.warn('The queue of downloads cannot be read', error));
  }

  private async takeNext(): Promise<void> {
    await this.takeFrom(false, LINES);
    await this.takeFrom(true, LINES_OF_OTHERS);
  }

  private async takeFrom(others: boolean, lines: number): Promise<void> {
    const free = lines - [...this.taken.values()].filter((ofOthers) => ofOthers === others).length;
    if (free <= 0 || !this.mayWork()) {
      return;
    }
    const rows = await this.database.query<Row>(
      `select * from "${QUEUE.name}" where siteId not in (select value from json_each(?))
         and siteId || '/' || fileId not in (select value from json_each(?))
         and coalesce(isexternalfile, 0) = ? order by rowid limit ?`,
      [JSON.stringify([...this.pausedSites]), JSON.stringify([...this.taken.keys()]), Number(others), free],
    );
    for (const job of rows.map(toJob)) {
      const key = fileKey(job);
      this.taken.set(key, others);
      void this.work(job).finally(() => {
        this.taken.delete(key);
        this.fill();
      });
    }
  }

  private async work(job: PoolJob): Promise<void> {
    try {
      await this.treat(job);
      this.pauses.delete(job.siteId);
    } catch (error) {
      this.logger.debug(`A file of the queue did not come: ${job.url}`, error);
      // It is still in the queue, which would take it up again at once.
      this.pause(job.siteId);
    }
  }

  /** Afterwards the file is here, or it is known why it never comes. Fails when it stays in the queue. */
  private async treat(job: PoolJob): Promise<void> {
    try {
      if (job.isexternalfile && (await this.pool.hasMostOfOthers(job.siteId))) {
        this.refused.add(fileKey(job));
      } else {
        await this.downloads.download(job);
      }
    } catch (error) {
      if (isPassingFailure(error) || this.tabOwner.state() === 'elsewhere') {
        throw error;
      }
      if (!job.isexternalfile) {
        this.noteFailure(job, error);
      } else if ((error as CoreError).kind === 'refused') {
        this.refused.add(fileKey(job));
      }
    }
    await this.remove(job);
  }

  private noteFailure({ siteId, links }: PoolJob, error: unknown): void {
    for (const link of links) {
      const item = itemKey(siteId, link);
      this.failures.set(item, [...(this.failures.get(item) ?? []), error]);
    }
  }

  private pause(siteId: string): void {
    if (this.pausedSites.has(siteId)) {
      return;
    }
    const time = this.pauses.get(siteId) ?? PAUSE.first;
    this.pauses.set(siteId, Math.min(time * 2, PAUSE.longest));
    this.pausedSites.add(siteId);
    setTimeout(() => {
      this.pausedSites.delete(siteId);
      this.fill();
    }, time);
  }

  private async findWaiting(jobs: readonly PoolJob[]): Promise<Map<string, PoolJob>> {
    const rows = await this.database.query<Row>(
      `select * from "${QUEUE.name}" where siteId || '/' || fileId in (select value from json_each(?))`,
      [JSON.stringify(jobs.map(fileKey))],
    );
    return new Map(rows.map(toJob).map((job) => [fileKey(job), job]));
  }

  private async read(siteId: string): Promise<PoolJob[]> {
    return (await this.database.getRecords<Row>(QUEUE.name, { siteId })).map(toJob);
  }

  private remove({ siteId, fileId }: PoolJob): Promise<void> {
    return this.database.deleteRecords(QUEUE.name, { siteId, fileId });
  }
}

function toJob(row: Row): PoolJob {
  return { ...row, links: JSON.parse(row.links || '[]') };
}
