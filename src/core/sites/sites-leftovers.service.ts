import { Injectable, inject } from '@angular/core';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { FileStorage } from '@platform/files/file-storage';
import { KeyValueStore } from '@platform/key-value-store';
import type { CoreSite } from './site';
import { CoreSitesFactoryProvider } from './sites-factory.service';
import { CoreSitesProvider } from './sites.service';
import { CoreStoredSites } from './stored-sites.service';
import { CoreUnreadCounters } from './unread-counters.service';

/** Deletes what accounts leave on the device. */
@Injectable({ providedIn: 'root' })
export class CoreSitesLeftovers {
  private readonly config = inject(CoreConfigProvider);
  private readonly counters = inject(CoreUnreadCounters);
  private readonly events = inject(CoreEventsProvider);
  private readonly files = inject(FileStorage);
  private readonly factory = inject(CoreSitesFactoryProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly store = inject(KeyValueStore);
  private readonly stored = inject(CoreStoredSites);

  /** The account is closed and its data gone. When the app is closed before the rest is, too, the next start goes on. */
  async forgetAccount(site: CoreSite): Promise<void> {
    const siteId = site.getId();
    this.store.forget(siteId);
    await Promise.all([this.counters.clean(siteId), this.config.forget(siteId)]);
    await this.events.triggerAndWait(CoreEventsProvider.SITE_DELETED, site, siteId);
    await this.stored.forgetLeft(siteId);
  }

  /** For the start. Some downloads, too, end after the folder of their account has gone. */
  async delete(): Promise<void> {
    // Whoever logs out meanwhile deletes the own account.
    const left = (await this.stored.getLeftIds()).filter((siteId) => !this.sites.isKnown(siteId));
    for (const siteId of left) {
      const site = this.factory.makeSite(siteId, '');
      await site.deleteData();
      await this.forgetAccount(site);
    }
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
      await site.deleteData();
    }
  }
}
