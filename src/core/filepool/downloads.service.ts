import { Injectable, Injector, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError, type CoreErrorKind } from '@core/services/error';
import { splitFileName } from '@core/services/file-names';
import { escapeHtml } from '@core/services/escape-html';
import { LARGEST_OF_OTHERS } from '@core/services/large-transfer';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type FileRequest, RECORD_ERROR, SIZE_ERROR, STATUS_ERROR } from '@platform/files/fetch-file';
import { FileStorage } from '@platform/files/file-storage';
import { NAME_ERROR } from '@platform/files/replace-file';
import { loadCode } from '@platform/load-code';
import { Network } from '@platform/network';
import { CoreDownloadProgress } from './download-progress.service';
import { readName } from './file-address';
import type { PoolJob, PoolLink } from './filepool.tables';
import { CorePoolFiles, isStale } from './pool-files.service';

/** Code of the error when the site answers, but not with this file. */
export const BROKEN_FILE = 'brokenfile';

/** What a broken connection is called. */
const BROKEN_OFF = ['TypeError', 'NetworkError'];
const NOT_REACHED = [...BROKEN_OFF, 'TimeoutError'];
/** What servers call files that they do not know. */
const UNKNOWN = 'application/octet-stream';
/** Extensions of what makes a file, not of the file. */
const MADE_BY = /^(\.php)?$/;

/** Downloads files into the pool of their site. */
@Injectable({ providedIn: 'root' })
export class CoreDownloads {
  private readonly client = inject(CoreSiteClient);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly network = inject(Network);
  private readonly pool = inject(CorePoolFiles);
  private readonly progress = inject(CoreDownloadProgress);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  private readonly running = new Map<string, { readonly done: Promise<void>; readonly links: readonly PoolLink[] }>();

  /** A file that is wanted twice at the same time is downloaded once. */
  async download(job: PoolJob): Promise<void> {
    const key = fileKey(job);
    const running = this.running.get(key);
    if (running) {
      await running.done;
      const known = new Set(running.links.map((link) => itemKey(job.siteId, link)));
      const others = job.links.filter((link) => !known.has(itemKey(job.siteId, link)));
      await this.pool.link(job.siteId, [job], others);
      return;
    }
    const done = this.run(job, key).finally(() => this.running.delete(key));
    this.running.set(key, { done, links: job.links });
    await done;
  }

  private async run(job: PoolJob, key: string): Promise<void> {
    const site = await this.sites.getSite(job.siteId);
    if (await this.isHere(job)) {
      await this.pool.link(job.siteId, [job], job.links);
      return;
    }
    if (job.isexternalfile && (await this.pool.isRefused(job.siteId, job))) {
      throw this.createRefusal();
    }
    if (!this.network.online()) {
      throw this.createError('unreachable', 'core.networkerrormsg');
    }
    this.progress.begin(
      key,
      job.links.map((link) => itemKey(job.siteId, link)),
    );
    try {
      // Those that the previous app left in the queue may lack it.
      const place = job.path ?? this.pool.getPath(job.siteId, job);
      const fetch = () =>
        this.storage.download(createRequest(job, site), place, (part) => this.progress.report(key, part));
      // On a bad network a connection breaks off now and then.
      const { size, type } = await fetch().catch((error) => {
        if (job.isexternalfile || !BROKEN_OFF.includes(error.name)) {
          throw error;
        }
        return fetch();
      });
      const path = await this.nameByType(place, type);
      await this.pool.save({ ...job, path }, size);
    } catch (error) {
      throw await this.explain(error as Error, job, site);
    } finally {
      this.progress.end(key);
    }
  }

  /** Whoever asks for a file may not know yet that it has just come. A package needs it in its own folder. */
  private async isHere(job: PoolJob): Promise<boolean> {
    const { siteId, path } = job;
    const copy = await this.pool.find(siteId, job);
    const isSingle = !path || path.startsWith(`${this.pool.getFolder(siteId, job)}/`);
    return copy !== undefined && !isStale(copy, job) && (isSingle || copy.path === path);
  }

  /** Some addresses do not tell what the file is. */
  private async nameByType(path: string, type: string): Promise<string> {
    const name = path.split('/').at(-1)!;
    if (!type || type === UNKNOWN || !MADE_BY.test(splitFileName(name)[1])) {
      return path;
    }
    const { CoreMimetypeUtilsProvider } = await loadCode(() => import('@core/services/mimetype-utils.service'));
    const [extension] = this.injector.get(CoreMimetypeUtilsProvider).getExtensions(type);
    if (!extension) {
      return path;
    }
    await this.storage.move(path, `${path}.${extension}`);
    return `${path}.${extension}`;
  }

  private async explain(error: Error & { code?: number }, job: PoolJob, site: CoreSite): Promise<Error> {
    const { name, message, code = 0 } = error;
    const isOfSite = !job.isexternalfile;
    if (name === RECORD_ERROR) {
      return this.client.readError(JSON.parse(message));
    }
    if (name === SIZE_ERROR) {
      await this.pool.refuse(job.siteId, job);
      return this.createRefusal();
    }
    if (name === 'AbortError') {
      return new CoreError('cancelled', '');
    }
    if (NOT_REACHED.includes(name) || code >= 500) {
      if (!this.network.online() || (isOfSite && (await this.findInterruption(site)))) {
        return this.createError('unreachable', 'core.cannotconnect');
      }
      // Other servers may not let the app read their files. That does not change.
      return isOfSite
        ? this.createError('unreachable', 'core.filebroken', readName(job.url), BROKEN_FILE)
        : this.createRefusal();
    }
    if (name === STATUS_ERROR) {
      return (isOfSite && (await this.findInterruption(site))) || this.createRefusal();
    }
    return name === NAME_ERROR ? this.createError('local', 'core.filenotkept', readName(job.url)) : error;
  }

  private createRefusal(): CoreError {
    return this.createError('refused', 'core.errordownloading');
  }

  private createError(kind: CoreErrorKind, key: string, fileName = '', errorcode?: string): CoreError {
    return new CoreError(kind, this.lang.instant(key, { $a: escapeHtml(fileName) }), errorcode);
  }

  /** A site that does not know the token any more refuses every file. Whoever asks it anything else hears the reason. */
  private async findInterruption(site: CoreSite): Promise<Error | undefined> {
    try {
      await site.fetchSiteInfo();
      return undefined;
    } catch (error) {
      return error as Error;
    }
  }
}

/** What another server sends speaks for no site, and has its limits. */
function createRequest({ url: address, isexternalfile }: PoolJob, site: CoreSite): FileRequest {
  return isexternalfile
    ? { address, largest: LARGEST_OF_OTHERS }
    : { address, headers: site.getFileHeaders(address), errorField: 'kind' };
}

/** Names of a file and an item among those of all sites. */
export function fileKey({ siteId, fileId }: Pick<PoolJob, 'siteId' | 'fileId'>): string {
  return `${siteId}/${fileId}`;
}

export function itemKey(siteId: string, { component, componentId }: PoolLink): string {
  return `${siteId}/${component}/${componentId}`;
}
