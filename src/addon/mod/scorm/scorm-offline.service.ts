import { Injectable, inject } from '@angular/core';
import { type CoreRecord, insert } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModScormOfflineAttempt, AddonModScormSavedPart } from './scorm.records';
import { ATTEMPTS_TABLE, TRACKS_TABLE } from './scorm.tables';

type Place = Pick<AddonModScormOfflineAttempt, 'scormid' | 'userid' | 'attempt'>;

/** Attempts that the site does not have as this device has them, with what packages have saved in them. */
@Injectable({ providedIn: 'root' })
export class AddonModScormOfflineProvider extends CoreOfflineStore<AddonModScormOfflineAttempt> {
  private readonly databases = inject(CoreSitesProvider);

  constructor() {
    super(ATTEMPTS_TABLE);
  }

  /** The values lie elsewhere, so nobody sees here whether they are the same. */
  override isSame(): boolean {
    return false;
  }

  async addTracks(place: Place, parts: readonly AddonModScormSavedPart[], siteId?: string): Promise<void> {
    const { scormid, userid, attempt } = place;
    const common = { scormid, userid, attempt, synced: 0, timemodified: Date.now() };
    const database = await this.databases.getSiteDb(siteId);
    await database.batch(
      parts.flatMap(({ scoid, tracks }) =>
        tracks.map(({ element, value }) =>
          insert(TRACKS_TABLE.name, { ...common, scoid, element, value: JSON.stringify(value) }),
        ),
      ),
    );
  }

  /** What the site does not have, part by part. */
  async getWaiting({ scormid, userid, attempt }: Place, siteId?: string): Promise<AddonModScormSavedPart[]> {
    const database = await this.databases.getSiteDb(siteId);
    const place = { scormid, userid, attempt, synced: 0 };
    const rows = await database.getRecords<CoreRecord>(TRACKS_TABLE.name, place);
    const scoids = [...new Set(rows.map((row) => Number(row['scoid'])))];
    return scoids.map((scoid) => ({
      scoid,
      tracks: rows
        .filter((row) => row['scoid'] === scoid)
        .map((row) => ({ element: String(row['element']), value: String(JSON.parse(row['value'] as string)) })),
    }));
  }

  /** What the package has saved since stays. */
  async noteSent(
    { scormid, userid, attempt }: Place,
    { scoid, tracks }: AddonModScormSavedPart,
    siteId?: string,
  ): Promise<void> {
    const database = await this.databases.getSiteDb(siteId);
    const sql = `update ${TRACKS_TABLE.name} set synced = 1
      where scormid = ? and userid = ? and attempt = ? and scoid = ? and element = ? and value = ?`;
    await database.batch(
      tracks.map(({ element, value }) => [sql, [scormid, userid, attempt, scoid, element, JSON.stringify(value)]]),
    );
  }

  async deleteTracks({ scormid, userid, attempt }: Place, siteId?: string): Promise<void> {
    await (await this.databases.getSiteDb(siteId)).deleteRecords(TRACKS_TABLE.name, { scormid, userid, attempt });
  }
}
