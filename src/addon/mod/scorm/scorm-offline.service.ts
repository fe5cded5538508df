import { Injectable } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { Statement } from '@platform/sql/sql-database';
import type { AddonModScormOfflineAttempt, AddonModScormSavedPart } from './scorm.records';
import { ATTEMPTS_TABLE, TRACKS_TABLE } from './scorm.tables';

type Place = Pick<AddonModScormOfflineAttempt, 'scormid' | 'userid' | 'attempt'>;
type Saved = Place & Pick<AddonModScormOfflineAttempt, 'saved'>;

/** Attempts that the site does not have as this device has them, with what packages have saved in them. */
@Injectable({ providedIn: 'root' })
export class AddonModScormOfflineProvider extends CoreOfflineStore<AddonModScormOfflineAttempt> {
  constructor() {
    super(ATTEMPTS_TABLE);
  }

  /** Leaves what a package has saved on the device. Its page keeps the attempt from being sent meanwhile. */
  override async keepTyped(row: AddonModScormOfflineAttempt, siteId?: string): Promise<void> {
    await this.save({ ...row, callid: crypto.randomUUID(), answer: null }, siteId);
  }

  /** What was saved since stays. */
  override async discard(row: AddonModScormOfflineAttempt, siteId?: string): Promise<void> {
    await super.discard(row, siteId);
    if (!(await this.findRow(row, siteId))) {
      await this.deleteTracks(row, siteId);
    }
  }

  /** The values lie elsewhere, so nobody sees here whether they are the same. */
  override isSame(): boolean {
    return false;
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

  /** What the site does not have, part by part. The device may have no room for what was just saved. */
  async getWaiting(
    { scormid, userid, attempt, saved = [] }: Saved,
    siteId?: string,
  ): Promise<AddonModScormSavedPart[]> {
    const database = await this.sites.getSiteDb(siteId);
    const place = { scormid, userid, attempt, synced: 0 };
    const rows = await database.getRecords<CoreRecord>(TRACKS_TABLE.name, place);
    const stored = rows.map((row) => ({
      scoid: Number(row['scoid']),
      tracks: [{ element: String(row['element']), value: String(JSON.parse(row['value'] as string)) }],
    }));
    return joinParts([...stored, ...saved]);
  }

  /** Before the site is asked to take it, which may be any number of times. */
  noteSending(place: Place, part: AddonModScormSavedPart, siteId?: string): Promise<void> {
    const isNoted = "exists (select 1 from json_each(ifnull(sent, '[]')) where value = json_extract(?1, '$'))";
    const added = "json_insert(ifnull(sent, '[]'), '$[#]', json(?1))";
    return this.note(`sent = iif(${isNoted}, sent, ${added})`, place, part, siteId);
  }

  /** What the package has saved since stays. */
  noteSent(place: Place, part: AddonModScormSavedPart, siteId?: string): Promise<void> {
    return this.note('sent = json_array(json(?1)), synced = (value = ?1)', place, part, siteId);
  }

  /** All values that the site may have from here, by part and element. */
  async getSent(
    { scormid, userid, attempt, saved = [] }: Saved,
    siteId?: string,
  ): Promise<(scoid: number, element: string) => readonly string[]> {
    const database = await this.sites.getSiteDb(siteId);
    const rows = await database.getRecords<CoreRecord>(TRACKS_TABLE.name, { scormid, userid, attempt });
    const sent = new Map(rows.map((row) => [`${row['scoid']} ${row['element']}`, String(row['sent'] ?? '[]')]));
    return (scoid, element) => {
      const unstored = saved.flatMap((part) => (part.scoid === scoid ? part.tracks : []));
      const own = unstored.filter((track) => track.element === element).map(({ value }) => value);
      return [...JSON.parse(sent.get(`${scoid} ${element}`) ?? '[]'), ...own];
    };
  }

  private async note(
    change: string,
    { scormid, userid, attempt }: Place,
    { scoid, tracks }: AddonModScormSavedPart,
    siteId?: string,
  ): Promise<void> {
    const sql = `update ${TRACKS_TABLE.name} set ${change}
      where scormid = ?2 and userid = ?3 and attempt = ?4 and scoid = ?5 and element = ?6`;
    const database = await this.sites.getSiteDb(siteId);
    await database.batch(
      tracks.map(({ element, value }) => [sql, [JSON.stringify(value), scormid, userid, attempt, scoid, element]]),
    );
  }

  async deleteTracks({ scormid, userid, attempt }: Place, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(TRACKS_TABLE.name, { scormid, userid, attempt });
  }
}

/** The last value of each element, part by part. */
export function joinParts(parts: readonly AddonModScormSavedPart[]): AddonModScormSavedPart[] {
  const values = new Map<number, Map<string, string>>();
  for (const { scoid, tracks } of parts) {
    const own = values.get(scoid) ?? new Map<string, string>();
    values.set(scoid, own);
    tracks.forEach(({ element, value }) => own.set(element, value));
  }
  return [...values].map(([scoid, own]) => ({
    scoid,
    tracks: [...own].map(([element, value]) => ({ element, value })),
  }));
}
