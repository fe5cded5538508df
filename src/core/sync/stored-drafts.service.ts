import { Injectable, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DRAFTS } from './drafts.table';

/** What was typed and not sent yet, as JSON, by the name of its form. Components take `keepDraft`. */
@Injectable({ providedIn: 'root' })
export class CoreStoredDrafts {
  private readonly sites = inject(CoreSitesProvider);

  async read(id: string, siteId?: string): Promise<string | undefined> {
    const [draft] = await (await this.sites.getSiteDb(siteId)).getRecords<{ value: string }>(DRAFTS.name, { id });
    return draft?.value;
  }

  async save(id: string, value: string, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).insertRecord(DRAFTS.name, { id, value });
  }

  async delete(id: string, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(DRAFTS.name, { id });
  }
}
