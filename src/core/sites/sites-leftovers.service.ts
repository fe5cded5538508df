import { Injectable, inject } from '@angular/core';
import { FileStorage } from '@platform/files/file-storage';
import { CoreSitesFactoryProvider } from './sites-factory.service';
import { CoreSitesProvider } from './sites.service';

/** Deletes what deleted accounts left, such as the files of a download that ended too late. */
@Injectable({ providedIn: 'root' })
export class CoreSitesLeftovers {
  private readonly files = inject(FileStorage);
  private readonly factory = inject(CoreSitesFactoryProvider);
  private readonly sites = inject(CoreSitesProvider);

  async delete(): Promise<void> {
    const folders = (await this.files.list('sites')).filter(({ isFile }) => !isFile);
    const stored = folders.length ? await this.sites.getSitesIds() : [];
    for (const { name } of folders.filter((folder) => !stored.includes(folder.name))) {
      await this.deleteFolder(name);
    }
  }

  /** An account that could not be stored still has its database: its unsent work waits for the next sign-in. */
  private async deleteFolder(siteId: string): Promise<void> {
    const site = this.factory.makeSite(siteId, '');
    const tables = await site.getDb().query('select 1 from sqlite_master limit 1');
    if (!tables.length && !this.sites.isCurrentSite(siteId)) {
      await Promise.all([site.deleteDB(), site.deleteAllFiles()]);
    }
  }
}
