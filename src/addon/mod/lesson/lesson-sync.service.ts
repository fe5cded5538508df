import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { LessonPageResult, LessonRetakeStart } from '@contract/lesson';
import { CoreError } from '@core/services/error';
import { takesLong } from '@core/services/takes-long';
import type { CoreAutoSynced } from '@core/sync/road';
import { tryToStore } from '@platform/device-error';
import { isWaiting } from '@core/sync/row-state';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreWords } from '@core/sync/work';
import { AddonModLessonOfflineProvider } from './lesson-offline.service';
import { AddonModLessonSite } from './lesson-site.service';
import type {
  AddonModLessonEolData,
  AddonModLessonFinishedRetake,
  AddonModLessonOfflineRetake,
  AddonModLessonPageAttempt,
  AddonModLessonTypedAnswer,
} from './lesson.records';
import { RETAKES_FINISHED_TABLE } from './lesson.tables';

export const LESSON_COMPONENT = 'AddonModLesson';

/** An answer before the end was refused, so the retake is still open. */
export const STILL_OPEN = 'answerrefused';

/** What an answer comes to where the device does not know the right ones. */
const UNKNOWN = { type: '', correct: false, score: 0, newpageid: 0 } as const;

type Place = Pick<AddonModLessonOfflineRetake, 'lessonid' | 'retake'>;

/** What the site said last of a retake. */
export interface AddonModLessonAnswered {
  readonly page?: LessonPageResult;
  readonly end?: AddonModLessonEolData;
  /** Why it did not take an earlier answer. */
  readonly refusal?: CoreError;
}

/** Retakes on their way to the site, answer by answer in the order in which they were given. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonSyncProvider extends CoreSyncServiceBase<AddonModLessonOfflineRetake> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_lesson_autom_synced';
  static readonly RETAKES_FINISHED_TABLE = RETAKES_FINISHED_TABLE.name;

  /** The only retakes of their lessons, which began once the user had gone back, by site and lesson. Their time runs. */
  readonly unseen = new Map<string, LessonRetakeStart>();

  /** What the site may still answer of retakes whose learner has gone on, by site and retake. */
  private readonly late = new Map<string, Promise<unknown>>();
  /** Ends the wait for what the site is asked just now, by site and lesson. */
  private readonly overtaking = new Map<string, () => void>();
  /** The ids of calls that had no answer and no room on the device, by what they say. */
  private readonly tried = new Map<string, string>();
  private readonly retakes = inject(AddonModLessonOfflineProvider);
  private readonly lessons = inject(AddonModLessonSite);

  constructor() {
    const store = inject(AddonModLessonOfflineProvider);
    super(LESSON_COMPONENT, 'core.mod_lesson', AddonModLessonSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ lessonid }: Pick<AddonModLessonOfflineRetake, 'lessonid'>): number {
    return lessonid;
  }

  /** What is typed is the next answer. */
  protected override isFinal(): boolean {
    return false;
  }

  protected override getWarning(name: string, error: CoreError): string {
    const isOver = error.errorcode === 'finished';
    return isOver
      ? this.lang.instant('addon.mod_lesson.warningretakefinished', { name })
      : super.getWarning(name, error);
  }

  async readRetakeFinishedInSync(lessonid: number, siteId?: string): Promise<AddonModLessonFinishedRetake | undefined> {
    const database = await this.sites.getSiteDb(siteId);
    type Row = Omit<AddonModLessonFinishedRetake, 'eolData'> & { readonly eolData: string | null };
    const [row] = await database.getRecords<Row>(RETAKES_FINISHED_TABLE.name, { lessonid });
    return row && { ...row, eolData: row.eolData ? JSON.parse(row.eolData) : undefined };
  }

  async deleteRetakeFinishedInSync(lessonid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).deleteRecords(RETAKES_FINISHED_TABLE.name, { lessonid });
  }

  /** Whether a page in which it is played is open, maybe under another tab. */
  isPlayed(place: Place, siteId: string): boolean {
    return this.sync.forms.has(this.nameRetake(place, siteId));
  }

  /**
   * Whether its learner has gone on without an answer of the site, or an earlier retake has to arrive first. Without a
   * number it speaks of all retakes of the lesson.
   */
  async isAhead(
    { lessonid, retake = Infinity }: { readonly lessonid: number; readonly retake?: number },
    siteId: string,
  ): Promise<boolean> {
    const isLate = (place: Place) => this.late.has(this.nameRetake(place, siteId));
    const earlier = (await this.retakes.find({ lessonid }, siteId)).filter((row) => row.retake < retake);
    return isLate({ lessonid, retake }) || earlier.some((row) => isWaiting(row) || isLate(row));
  }

  /** The learner goes on. Nothing more of the retake leaves until the site has answered, or cannot any more. */
  goOnWithout(answer: Promise<unknown>, place: Place, siteId: string): void {
    const name = this.nameRetake(place, siteId);
    const late = Promise.allSettled([answer]).then(() => {
      if (this.late.get(name) === late) {
        this.late.delete(name);
      }
      this.cron.hurry();
    });
    this.late.set(name, late);
  }

  /** The learner goes on without what the site is asked of the lesson just now. */
  overtake(lessonid: number, siteId: string): void {
    this.overtaking.get(`${siteId} ${lessonid}`)?.();
  }

  /**
   * An answer that was submitted, or the end of the retake, goes to the device and from there to the site.
   *
   * @param isKnown whether the device knows what comes next, so that nobody has to wait for long
   */
  async play(row: AddonModLessonOfflineRetake, siteId: string, isKnown: boolean): Promise<AddonModLessonAnswered> {
    const { typed, ...own } = row;
    const said = this.nameRetake(row, siteId) + JSON.stringify([typed?.pageid, typed?.data]);
    const callid = this.tried.get(said) ?? crypto.randomUUID();
    this.tried.delete(said);
    const waiting = { ...own, callid, answer: null };
    const attempt = typed && (await this.makeAttempt(own, typed, siteId, callid));
    const submitted = { ...waiting, typed, attempt };
    const storing = this.retakes.save(submitted, siteId, true);
    if (!(await tryToStore(storing))) {
      return this.sendAnyway(storing, () => this.deliver(own, siteId, callid, attempt)).catch((error) => {
        if (!CoreError.isRefusal(error)) {
          this.tried.set(said, callid);
        }
        throw error;
      });
    }
    try {
      const answered = await (isKnown ? this.deliverInTime(own, siteId, callid) : this.deliver(own, siteId, callid));
      if (answered.refusal) {
        await this.keepRefused(own, answered.refusal, siteId);
      } else {
        await tryToStore(this.retakes.setAnswer(waiting, {}, siteId));
      }
      return answered;
    } catch (error) {
      if (CoreError.isRefusal(error)) {
        await this.takeBack(row, error, siteId);
      }
      throw error;
    }
  }

  /** The answers lie beside the row. */
  protected override async readWords(row: AddonModLessonOfflineRetake, siteId: string): Promise<CoreWords> {
    const answers = (await this.retakes.getWaiting(row, siteId)).map(({ userAnswer }) => userAnswer.text);
    return { text: [...answers, row.typed?.text].filter((text) => text).join('<br>') };
  }

  protected override async send(row: AddonModLessonOfflineRetake, siteId: string, callid: string): Promise<void> {
    const late = Promise.resolve(this.late.get(this.nameRetake(row, siteId)));
    await this.unlessOvertaken(late, row, siteId);
    const { end, refusal } = await this.unlessOvertaken(this.deliver(row, siteId, callid), row, siteId);
    const { lessonid, retake, timemodified: timefinished } = row;
    const pageid = end?.['reviewlesson']?.pageid;
    if (pageid) {
      const finished = { lessonid, retake, pageid, timefinished, eolData: JSON.stringify(end) };
      const database = await this.sites.getSiteDb(siteId);
      await tryToStore(database.insertRecord(RETAKES_FINISHED_TABLE.name, finished));
    }
    if (refusal) {
      throw refusal;
    }
  }

  /** Without the answers that the site did not take the retake ends, as its learner wanted. */
  protected override async giveUp(row: AddonModLessonOfflineRetake, siteId: string): Promise<void> {
    const stored = await this.retakes.findRow(row, siteId);
    if (stored?.answer?.errorcode !== STILL_OPEN) {
      return super.giveUp(row, siteId);
    }
    await this.retakes.deleteAttempts(row, false, siteId);
    await this.retakes.save({ ...stored, answer: null }, siteId);
    this.cron.hurry();
  }

  protected override renewCalls(row: AddonModLessonOfflineRetake, siteId: string): Promise<void> {
    return this.retakes.renewCalls(row, siteId);
  }

  protected override async read(row: AddonModLessonOfflineRetake, siteId: string): Promise<void> {
    await this.unlessOvertaken(this.lessons.readAccessAnew(row.lessonid, siteId), row, siteId);
  }

  /** Fails once the learner goes on without the answer. */
  private unlessOvertaken<Answer>(answer: Promise<Answer>, row: Place, siteId: string): Promise<Answer> {
    const overtaken = new Promise<never>((_, reject) => {
      this.overtaking.set(`${siteId} ${row.lessonid}`, () => {
        this.goOnWithout(answer, row, siteId);
        reject(this.createSilence());
      });
    });
    return Promise.race([answer, overtaken]);
  }

  private createSilence(): CoreError {
    return new CoreError('unreachable', this.lang.instant('core.sitenoanswer'));
  }

  /** What was just submitted stays in its form, unless that closes with the retake. The rest stays with the reason. */
  private async takeBack(row: AddonModLessonOfflineRetake, error: CoreError, siteId: string): Promise<void> {
    const { typed, ...own } = row;
    const waiting = await this.retakes.getWaiting(row, siteId);
    const isOpen = typed?.isPressed || (error.errorcode !== 'finished' && !row.outoftime);
    const last = typed && isOpen && waiting.pop();
    await (last && this.retakes.deleteAttempt(last, siteId));
    await (waiting.length ? this.keepRefused(own, error, siteId) : this.retakes.delete(own, siteId));
    await (last && !typed.isPressed && this.retakes.keepDraft(row, siteId));
  }

  /** What takes longer waits on the device, also when it arrives. The next call with its id tells. */
  private async deliverInTime(
    row: AddonModLessonOfflineRetake,
    siteId: string,
    callid: string,
  ): Promise<AddonModLessonAnswered> {
    if (!(await this.isAhead(row, siteId))) {
      const delivery = this.deliver(row, siteId, callid);
      if (!(await takesLong(delivery))) {
        return delivery;
      }
      this.goOnWithout(delivery, row, siteId);
    }
    throw this.createSilence();
  }

  /**
   * An answer that the site does not take, such as one to a page that is gone, does not stop those after it. But its
   * learner decides about it before the retake ends, unless that is against the clock: nobody can go on with such a one.
   *
   * @param unstored the last one, where the device had no room for it
   */
  private async deliver(
    row: AddonModLessonOfflineRetake,
    siteId: string,
    callid: string,
    unstored?: AddonModLessonPageAttempt,
  ): Promise<AddonModLessonAnswered> {
    let refusal: CoreError | undefined;
    let page: LessonPageResult | undefined;
    const stored: AddonModLessonPageAttempt[] = await this.retakes.getWaiting(row, siteId);
    for (const attempt of unstored ? [...stored, unstored] : stored) {
      try {
        page = await this.lessons.submitPage(attempt, siteId);
        await tryToStore(this.retakes.noteSent(attempt, page, siteId));
      } catch (error) {
        if (!CoreError.isRefusal(error) || error.errorcode === 'finished') {
          throw error;
        }
        refusal = error;
        page = undefined;
      }
    }
    const isOver = row.outoftime || refusal?.errorcode === 'timeover';
    if (row.finished && refusal && !isOver && !(await this.isTimed(row, siteId))) {
      throw new CoreError('refused', refusal.error, STILL_OPEN);
    }
    if (row.finished) {
      const end = await this.lessons.finishRetake(row, row.outoftime, siteId, callid);
      await tryToStore(this.retakes.deleteAttempts(row, true, siteId));
      return { end, refusal };
    }
    if (refusal && !page) {
      throw refusal;
    }
    return { page, refusal };
  }

  private async isTimed({ lessonid, courseid }: AddonModLessonOfflineRetake, siteId: string): Promise<boolean> {
    return (await this.lessons.findLesson(courseid, ({ id }) => id === lessonid, siteId)).timelimit > 0;
  }

  private nameRetake(place: Place, siteId: string): string {
    return `${siteId} ${this.store.nameRow(place)}`;
  }

  /** Nothing for one that waits already. */
  private async makeAttempt(
    row: AddonModLessonOfflineRetake,
    typed: AddonModLessonTypedAnswer,
    siteId: string,
    callid: string,
  ): Promise<AddonModLessonPageAttempt | undefined> {
    if (await this.isRepeated(row, typed, siteId)) {
      return undefined;
    }
    const { lessonid, retake, timemodified } = row;
    const { pageid, data, text } = typed;
    const { type, correct, score, newpageid } = typed.step ?? UNKNOWN;
    const place = { lessonid, retake, pageid, timemodified, callid, sent: false };
    return { ...place, type, correct, score, newpageid, data, userAnswer: { text } };
  }

  /** What waits of the page. Where the device does not know the answers, its learner stays there until the site has said. */
  async findUnanswered(place: Place, pageid: number, siteId: string): Promise<AddonModLessonPageAttempt | undefined> {
    const last = (await this.retakes.getWaiting(place, siteId)).at(-1);
    return last && !last.type && last.pageid === pageid ? last : undefined;
  }

  /** The same words are the same call, which may have arrived. Other words take their place. */
  private async isRepeated(
    row: AddonModLessonOfflineRetake,
    { pageid, data }: AddonModLessonTypedAnswer,
    siteId: string,
  ): Promise<boolean> {
    const last = await this.findUnanswered(row, pageid, siteId);
    if (!last) {
      return false;
    }
    const isSame = JSON.stringify(last.data) === JSON.stringify(data);
    await (isSame || this.retakes.deleteAttempt(last, siteId));
    return isSame;
  }
}
