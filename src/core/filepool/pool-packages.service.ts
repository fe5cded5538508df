import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { escapeHtml } from '@core/services/escape-html';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { ARCHIVE_ERROR } from '@platform/files/zip';
import { CoreDownloadQueue } from './download-queue.service';
import { readName } from './file-address';
import { PACKAGES, type PoolFile, type PoolFileRow, type PoolLink, type PoolPackageRow } from './filepool.tables';
import { CorePoolFiles, isStale } from './pool-files.service';

/** Folders of files that refer to each other, and how far the download of each item is. */
@Injectable({ providedIn: 'root' })
export class CorePoolPackages {
  private readonly clock = inject(CoreSiteClock);
  private readonly lang = inject(CoreLangProvider);
  private readonly pool = inject(CorePoolFiles);
  private readonly queue = inject(CoreDownloadQueue);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  private readonly unpacking = new Map<string, Promise<void>>();

  async download(
    siteId: string,
    packageUrl: string,
    files: readonly CoreDownloadableFile[],
    link: PoolLink,
  ): Promise<void> {
    const whole = await this.pool.identifyPackage(siteId, packageUrl);
    const folder = this.pool.getFolder(siteId, whole);
    const wanted = await Promise.all(
      files.map(async (file) => ({
        ...(await this.pool.identify(siteId, file.fileurl, file.timemodified)),
        path: `${folder}/${this.readPath(file)}`,
      })),
    );
    await this.queue.addMissing(siteId, wanted, [link]);
    await this.queue.downloadItem(siteId, link);
    await this.pool.deleteOthers(siteId, folder, wanted);
    await this.pool.save({ ...whole, siteId, path: folder, links: [link] }, 0);
  }

  /** Two callers at the same time get the same folder. */
  async downloadArchive(siteId: string, archiveUrl: string, timemodified: number, link: PoolLink): Promise<void> {
    const whole = await this.pool.identifyPackage(siteId, archiveUrl, timemodified);
    const copy = await this.pool.find(siteId, whole);
    if (!copy || isStale(copy, whole)) {
      const key = `${siteId}/${whole.fileId}`;
      const unpacking =
        this.unpacking.get(key) ??
        this.fetchAndUnpack(siteId, whole, copy, link).finally(() => this.unpacking.delete(key));
      this.unpacking.set(key, unpacking);
      await unpacking;
    }
    await this.pool.link(siteId, [whole], [link]);
  }

  async getAll(siteId: string): Promise<PoolPackageRow[]> {
    return (await this.sites.getSiteDb(siteId)).getAllRecords<PoolPackageRow>(PACKAGES.name);
  }

  async getStatus(siteId: string, link: PoolLink): Promise<CoreDownloadStatus> {
    return (await this.find(siteId, link))?.status ?? CoreConstants.NOT_ON_DEVICE;
  }

  async getDownloadTime(siteId: string, link: PoolLink): Promise<number> {
    return (await this.find(siteId, link))?.downloadTime ?? 0;
  }

  /** @param time of what was downloaded, in seconds */
  async setStatus(
    siteId: string,
    link: PoolLink,
    status: CoreDownloadStatus,
    time = this.clock.timestamp(siteId),
  ): Promise<void> {
    const row = await this.find(siteId, link);
    const { downloadTime = 0, previousDownloadTime = 0 } = row ?? {};
    const times =
      status === CoreConstants.DOWNLOADED
        ? { downloadTime: time, previousDownloadTime: downloadTime }
        : { downloadTime, previousDownloadTime };
    const database = await this.sites.getSiteDb(siteId);
    await database.insertRecord(PACKAGES.name, { ...row, ...link, ...times, status });
  }

  async clearStatuses(siteId: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(PACKAGES.name);
  }

  private async find(siteId: string, link: PoolLink): Promise<PoolPackageRow | undefined> {
    const database = await this.sites.getSiteDb(siteId);
    const [row] = await database.getRecords<PoolPackageRow>(PACKAGES.name, { ...link });
    return row;
  }

  /** The old folder serves until the new one is whole. */
  private async fetchAndUnpack(
    siteId: string,
    whole: PoolFile,
    copy: PoolFileRow | undefined,
    link: PoolLink,
  ): Promise<void> {
    const folder = this.pool.getFolder(siteId, whole);
    const path = copy?.path === `${folder}/a` ? `${folder}/b` : `${folder}/a`;
    const archive = await this.pool.identify(siteId, whole.url, whole.timemodified);
    const isKept = (await this.pool.find(siteId, archive)) !== undefined;
    try {
      const { path: archivePath } = await this.queue.fetch(siteId, archive, [link]);
      const size = await this.storage.extract(archivePath, path);
      await this.pool.save({ ...whole, siteId, path, links: [link] }, size);
    } catch (error) {
      throw (error as Error).name === ARCHIVE_ERROR ? this.createError('core.filebroken', readName(whole.url)) : error;
    } finally {
      if (!isKept) {
        await this.pool.deleteFile(siteId, archive);
      }
    }
    if (copy) {
      await this.storage.delete(copy.path);
    }
  }

  /** The path of a file in its package. The site gives it, so it may be anything. */
  private readPath({ filepath, filename }: CoreDownloadableFile): string {
    const names = `${filepath}/${filename}`.split('/').filter((name) => name);
    if (!filename || names.some((name) => /^\.{1,2}$|\\/.test(name))) {
      throw this.createError('core.filenotkept', filename);
    }
    return names.join('/');
  }

  private createError(key: string, name: string): CoreError {
    return new CoreError('local', this.lang.instant(key, { $a: escapeHtml(name) }));
  }
}
