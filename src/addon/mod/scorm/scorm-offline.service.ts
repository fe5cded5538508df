import { Injectable, inject } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type CoreOfflineRow, CoreOfflineStore } from '@core/sync/offline-store';
import type { Statement } from '@platform/sql/sql-database';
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
    await (await this.databases.getSiteDb(siteId)).batch(this.writeTracks(place, parts));
  }

  /** A reload between the two would lose what the package has just saved. */
  protected override write({ saved = [], ...row }: CoreOfflineRow<AddonModScormOfflineAttempt>): Statement[] {
    return [...super.write(row), ...this.writeTracks(row, saved)];
  }

  private writeTracks(place: Place, parts: readonly AddonModScormSavedPart[]): Statement[] {
    const { scormid, userid, attempt } = place;
    const sql = `insert into ${TRACKS_TABLE.name} (scormid, userid, attempt, scoid, element, value, synced, timemodified)
      values (?, ?, ?, ?, ?, ?, 0, ?)
      on conflict do update set value = excluded.value, synced = 0, timemodified = excluded.timemodified`;
    return parts.flatMap(({ scoid, tracks }) =>
      tracks.map<Statement>(({ element, value }) => [
        sql,
        [scormid, userid, attempt, scoid, element, JSON.stringify(value), Date.now()],
      ]),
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

  /** Before the site is asked to take it. */
  noteSending(place: Place, part: AddonModScormSavedPart, siteId?: string): Promise<void> {
    return this.note("sent = json_insert(ifnull(sent, '[]'), '$[#]', json(?1))", place, part, siteId);
  }

  /** What the package has saved since stays. */
  noteSent(place: Place, part: AddonModScormSavedPart, siteId?: string): Promise<void> {
    return this.note('sent = json_array(json(?1)), synced = (value = ?1)', place, part, siteId);
  }

  /** All values that the site may have from here, by part and element. */
  async getSent(
    { scormid, userid, attempt }: Place,
    siteId?: string,
  ): Promise<(scoid: number, element: string) => readonly string[]> {
    const database = await this.databases.getSiteDb(siteId);
    const rows = await database.getRecords<CoreRecord>(TRACKS_TABLE.name, { scormid, userid, attempt });
    const sent = new Map(rows.map((row) => [`${row['scoid']} ${row['element']}`, String(row['sent'] ?? '[]')]));
    return (scoid, element) => JSON.parse(sent.get(`${scoid} ${element}`) ?? '[]');
  }

  private async note(
    change: string,
    { scormid, userid, attempt }: Place,
    { scoid, tracks }: AddonModScormSavedPart,
    siteId?: string,
  ): Promise<void> {
    const sql = `update ${TRACKS_TABLE.name} set ${change}
      where scormid = ?2 and userid = ?3 and attempt = ?4 and scoid = ?5 and element = ?6`;
    const database = await this.databases.getSiteDb(siteId);
    await database.batch(
      tracks.map(({ element, value }) => [sql, [JSON.stringify(value), scormid, userid, attempt, scoid, element]]),
    );
  }

  async deleteTracks({ scormid, userid, attempt }: Place, siteId?: string): Promise<void> {
    await (await this.databases.getSiteDb(siteId)).deleteRecords(TRACKS_TABLE.name, { scormid, userid, attempt });
  }
}
