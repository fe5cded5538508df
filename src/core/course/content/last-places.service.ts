import { Injectable, inject } from '@angular/core';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readStored } from '@platform/device-error';
import { LAST_PLACES } from './last-places.table';

/** Remembers which part of an activity the user read last, such as the chapter of a book. */
@Injectable({ providedIn: 'root' })
export class CoreLastPlaces {
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreLastPlaces');
  private readonly sites = inject(CoreSitesProvider);

  async find(moduleId: number): Promise<string | undefined> {
    const database = (await this.sites.getSite()).getDb();
    const [row] = await readStored(database.getRecords<{ place: string }>(LAST_PLACES.name, { moduleId }), []);
    return row?.place;
  }

  /** Never fails: on a full device the user begins at the start again. */
  async remember(moduleId: number, place: string | number): Promise<void> {
    try {
      await (await this.sites.getSite()).getDb().insertRecord(LAST_PLACES.name, { moduleId, place: String(place) });
    } catch (error) {
      this.logger.warn('A place could not be stored', error);
    }
  }
}
