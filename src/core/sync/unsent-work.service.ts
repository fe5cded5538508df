import { Injectable, inject } from '@angular/core';
import type { CoreConditions } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';

/**
 * Knows whether an account holds work that its site has not got yet. A feature that keeps such work names its table
 * when it registers itself:
 *
 *     inject(CoreUnsentWork).addTable('addon_notes_offline_notes');
 */
@Injectable({ providedIn: 'root' })
export class CoreUnsentWork {
  private readonly sites = inject(CoreSitesProvider);
  private readonly tables = new Map<string, CoreConditions>();

  /** The rows of the site table that match, or all of them, are still to be sent. */
  addTable(table: string, conditions: CoreConditions = {}): void {
    this.tables.set(table, conditions);
  }

  /** Work that cannot be counted may be there too. */
  async isKeptFor(siteId: string): Promise<boolean> {
    try {
      const database = await this.sites.getSiteDb(siteId);
      const counts = await Promise.all([...this.tables].map((table) => database.countRecords(...table)));
      return counts.some((count) => count > 0);
    } catch {
      return true;
    }
  }
}
