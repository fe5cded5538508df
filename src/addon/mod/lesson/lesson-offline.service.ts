import { Injectable } from '@angular/core';
import type { LessonPageResult } from '@contract/lesson';
import { type CoreRecord, insert } from '@core/services/database';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import type {
  AddonModLessonOfflineRetake,
  AddonModLessonPageAttempt,
  AddonModLessonStoredAttempt,
} from './lesson.records';
import { PAGE_ATTEMPTS_TABLE, RETAKES_TABLE } from './lesson.tables';

type Place = Pick<AddonModLessonOfflineRetake, 'lessonid' | 'retake'>;

/** Retakes that are played on this device, with each answer. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonOfflineProvider extends CoreOfflineStore<AddonModLessonOfflineRetake> {
  static readonly RETAKES_TABLE = RETAKES_TABLE.name;
  static readonly PAGE_ATTEMPTS_TABLE = PAGE_ATTEMPTS_TABLE.name;

  constructor() {
    super(RETAKES_TABLE);
  }

  /** What was answered since stays. */
  override async discard(row: AddonModLessonOfflineRetake, siteId?: string): Promise<void> {
    await super.discard(row, siteId);
    if (!(await this.findRow(row, siteId))) {
      await this.deleteAttempts(row, false, siteId);
    }
  }

  /** The answers lie elsewhere, so nobody sees here whether they are the same. */
  override isSame(): boolean {
    return false;
  }

  /** Each page has a form of its own. */
  protected override nameVersion(row: Partial<AddonModLessonOfflineRetake>): string {
    return super.nameVersion(row) + (row.typed?.pageid ?? '');
  }

  /** In the order in which they were given. */
  async getAttempts({ lessonid, retake }: Place, siteId?: string): Promise<AddonModLessonStoredAttempt[]> {
    const database = await this.sites.getSiteDb(siteId);
    const sql = `select * from ${PAGE_ATTEMPTS_TABLE.name} where lessonid = ? and retake = ? order by id`;
    return (await database.query<CoreRecord>(sql, [lessonid, retake])).map(readAttempt);
  }

  async getWaiting(place: Place, siteId?: string): Promise<AddonModLessonStoredAttempt[]> {
    return (await this.getAttempts(place, siteId)).filter(({ sent }) => !sent);
  }

  /** Nothing for one that is not stored. */
  async noteSent(
    { id = 0 }: Partial<AddonModLessonStoredAttempt>,
    outcome: LessonPageResult,
    siteId?: string,
  ): Promise<void> {
    const values = { sent: 1, outcome: JSON.stringify(outcome) };
    await (await this.sites.getSiteDb(siteId)).updateRecords(PAGE_ATTEMPTS_TABLE.name, values, { id });
  }

  /** @param row with its next answer, unless that is there already */
  protected override write(
    row: CoreOfflineRow<AddonModLessonOfflineRetake> & { readonly attempt?: AddonModLessonPageAttempt },
  ) {
    const { attempt, ...own } = row;
    // It only names the draft that ends.
    Reflect.deleteProperty(own, 'typed');
    return [...super.write(own), ...(attempt ? [writeAttempt(attempt)] : [])];
  }

  /** Either what the site took, or the rest. */
  async deleteAttempts({ lessonid, retake }: Place, areSent: boolean, siteId?: string): Promise<void> {
    const conditions = { lessonid, retake, sent: Number(areSent) };
    await (await this.sites.getSiteDb(siteId)).deleteRecords(PAGE_ATTEMPTS_TABLE.name, conditions);
  }

  async deleteAttempt({ callid }: AddonModLessonPageAttempt, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(PAGE_ATTEMPTS_TABLE.name, { callid });
  }

  /** To the same call the site would say the same again. */
  async renewCalls({ lessonid, retake }: Place, siteId?: string): Promise<void> {
    const sql = `update ${PAGE_ATTEMPTS_TABLE.name} set callid = ? || id where lessonid = ? and retake = ? and sent = 0`;
    await (await this.sites.getSiteDb(siteId)).query(sql, [`${crypto.randomUUID()}-`, lessonid, retake]);
  }

  /** Of the retakes before this one nothing is needed any more that the site has. */
  async forgetEarlier({ lessonid, retake }: Place, siteId?: string): Promise<void> {
    const sql = `delete from ${PAGE_ATTEMPTS_TABLE.name} where lessonid = ? and retake < ? and sent = 1`;
    await (await this.sites.getSiteDb(siteId)).query(sql, [lessonid, retake]);
  }
}

function writeAttempt({ data, userAnswer, correct, sent, ...values }: AddonModLessonPageAttempt) {
  return insert(PAGE_ATTEMPTS_TABLE.name, {
    ...values,
    data: JSON.stringify(data),
    userAnswer: JSON.stringify(userAnswer),
    correct: Number(correct),
    sent: Number(sent),
  });
}

function readAttempt(record: CoreRecord): AddonModLessonStoredAttempt {
  const { data, userAnswer, correct, sent, outcome, id, callid } = record;
  return {
    ...(record as unknown as AddonModLessonStoredAttempt),
    data: JSON.parse(data as string),
    userAnswer: JSON.parse(userAnswer as string) ?? { text: '' },
    correct: Boolean(correct),
    sent: Boolean(sent),
    outcome: outcome ? JSON.parse(outcome as string) : undefined,
    // The previous app gave its answers none.
    callid: (callid as string) ?? `${PAGE_ATTEMPTS_TABLE.name} ${id}`,
  };
}
