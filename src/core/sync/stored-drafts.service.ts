import { Injectable, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DRAFTS } from './drafts.table';

const LAST_CHARACTER = '\u{10ffff}';

/** What was typed and not sent yet, as JSON, by the name of its form. Forms take `CoreWriting` or `keepDraft`. */
@Injectable({ providedIn: 'root' })
export class CoreStoredDrafts {
  private readonly sites = inject(CoreSitesProvider);

  async read(id: string, siteId?: string): Promise<string | undefined> {
    const [draft] = await (await this.sites.getSiteDb(siteId)).getRecords<{ value: string }>(DRAFTS.name, { id });
    return draft?.value;
  }

  /** Those whose names begin so. */
  async find(start: string, siteId?: string): Promise<string[]> {
    const database = await this.sites.getSiteDb(siteId);
    const sql = `select value from ${DRAFTS.name} where id >= ? and id < ? order by rowid`;
    return (await database.query<{ value: string }>(sql, [start, start + LAST_CHARACTER])).map(({ value }) => value);
  }

  async save(id: string, value: string, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).insertRecord(DRAFTS.name, { id, value });
  }

  async delete(id: string, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(DRAFTS.name, { id });
  }
}
