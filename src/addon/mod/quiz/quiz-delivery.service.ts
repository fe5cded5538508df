import { Injectable, inject } from '@angular/core';
import type { QuizAnswers } from '@contract/quiz';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type CoreKeptQuestion, CoreQuestionProvider } from '@core/question/question.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { tryToStore } from '@platform/device-error';
import { AddonModQuizAnswers, QUIZ_CACHE, QUIZ_COMPONENT, placeOf } from './quiz-answers.service';
import { AddonModQuizOfflineProvider } from './quiz-offline.service';
import { AddonModQuizRefusedSync } from './quiz-refused-sync.service';
import type { QuizOfflineAttemptRecord, QuizWishes } from './quiz.records';
import { CALLS_TABLE } from './quiz.table';

interface QuizCall {
  readonly callid: string;
  /** JSON of a `QuizParcel`. */
  readonly content: string;
}

interface QuizParcel {
  readonly answers: QuizAnswers;
  /** Whether their time has run out. Missing: the site saves them, and marks nothing. */
  readonly timeup?: boolean;
}

/** After these the attempt takes no answers any more. */
const OVER = ['finished', 'timeover', 'notfound'];
/** After these it may still take others: a question was answered elsewhere, or is gone. */
const NOT_ALL = ['changed', 'invalidvalue'];

/**
 * Sends what was answered on this device. A call lies there until the site has answered it, and is made again as it was
 * before anything else is sent: only so the site tells which of the answers it has. Those that it does not take are set
 * aside for the user.
 */
@Injectable({ providedIn: 'root' })
export class AddonModQuizDelivery {
  private readonly answers = inject(AddonModQuizAnswers);
  private readonly attempts = inject(AddonModQuizOfflineProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly questions = inject(CoreQuestionProvider);
  private readonly refused = inject(AddonModQuizRefusedSync);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(CoreSyncProvider);
  /** What `CALLS_TABLE` holds, by site and attempt. A full device takes neither a call nor its end. */
  private readonly calls = new Map<string, QuizCall | undefined>();

  /**
   * Without wishes the answers are saved, and nothing is marked. Fails when the attempt takes nothing any more. Answers
   * whether it was handed in.
   */
  async send(row: QuizOfflineAttemptRecord, siteId: string, wishes?: QuizWishes): Promise<boolean> {
    const { finish = false, timeup = false, buttons } = wishes ?? {};
    const isWhole = await this.sendAnswers(row, siteId, wishes && timeup, finish);
    if (finish && !isWhole) {
      // Nobody hands in what they have not seen.
      const warning = this.lang.instant('addon.mod_quiz.warningdatadiscardedfromfinished');
      await this.sync.addWarning(QUIZ_COMPONENT, row.quizid, warning, siteId);
      return false;
    }
    if (finish || buttons) {
      await this.act(row, siteId, finish, buttons);
    }
    return finish;
  }

  /** Nothing of the attempt is sent again. */
  async giveUp({ id: attemptid }: QuizOfflineAttemptRecord, siteId: string): Promise<void> {
    this.calls.set(`${siteId} ${attemptid}`, undefined);
    const site = await this.sites.getSite(siteId);
    await site.getDb().deleteRecords(CALLS_TABLE.name, { attemptid });
  }

  /** Answers whether the site has them all. */
  private async sendAnswers(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    timeup: boolean | undefined,
    finish: boolean,
  ): Promise<boolean> {
    try {
      await this.sendWaiting(row, siteId, timeup);
      return true;
    } catch (error) {
      const waiting = await this.questions.getWaiting(placeOf(row), siteId);
      if (waiting.length && CoreError.isRefusal(error, NOT_ALL)) {
        return this.sendEach(row, siteId, waiting, timeup, finish);
      }
      if (waiting.length && CoreError.isRefusal(error, ['timeover']) && !timeup) {
        // What was typed before the end may still arrive.
        return this.sendAnswers(row, siteId, true, finish);
      }
      if (waiting.length && CoreError.isRefusal(error, OVER)) {
        await this.setAside(row, waiting, error, siteId);
        if (finish) {
          // Without what came too late it may still be handed in.
          return true;
        }
      }
      throw error;
    }
  }

  /** One after the other, since the site takes all answers of a call or none. */
  private async sendEach(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    waiting: readonly CoreKeptQuestion[],
    timeup: boolean | undefined,
    finish: boolean,
  ): Promise<boolean> {
    let isWhole = true;
    for (const question of waiting) {
      try {
        await this.sendWaiting(row, siteId, undefined, question.slot);
      } catch (error) {
        if (!CoreError.isRefusal(error)) {
          throw error;
        }
        await this.setAside(row, [question], error, siteId);
        isWhole = false;
      }
    }
    // The user may have gone on typing.
    return (await this.sendAnswers(row, siteId, timeup, finish)) && isWhole;
  }

  /** All that waits, or the answer to one question. Does nothing when there is nothing to say. */
  private async sendWaiting(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    timeup?: boolean,
    slot?: number,
  ): Promise<void> {
    for (let isOwn = false; !isOwn; ) {
      const waiting = await this.questions.getWaiting(placeOf(row), siteId);
      const sent = waiting.filter((question) => slot === undefined || question.slot === slot);
      if (!sent.length && !timeup) {
        return;
      }
      const parcel: QuizParcel = { answers: Object.assign({}, ...sent.map(addCheck)), timeup };
      const content = JSON.stringify(parcel);
      const call = await this.begin(row, { callid: crypto.randomUUID(), content }, siteId);
      isOwn = call.content === content;
      try {
        await this.make(row, call, siteId);
      } catch (error) {
        if (isOwn || !CoreError.isRefusal(error)) {
          throw error;
        }
      }
    }
  }

  /** Gives the call that waits for its answer: this one, unless there is another. */
  private async begin({ id: attemptid }: QuizOfflineAttemptRecord, call: QuizCall, siteId: string): Promise<QuizCall> {
    const database = await this.sites.getSiteDb(siteId);
    const name = `${siteId} ${attemptid}`;
    const [stored] = this.calls.has(name) ? [] : await database.getRecords<QuizCall>(CALLS_TABLE.name, { attemptid });
    const waiting = this.calls.get(name) ?? stored ?? call;
    this.calls.set(name, waiting);
    if (waiting === call) {
      await tryToStore(database.insertRecord(CALLS_TABLE.name, { attemptid, ...call }));
    }
    return waiting;
  }

  private async end({ id: attemptid }: QuizOfflineAttemptRecord, callid: string, siteId: string): Promise<void> {
    const name = `${siteId} ${attemptid}`;
    if (this.calls.get(name)?.callid === callid) {
      this.calls.set(name, undefined);
    }
    const database = await this.sites.getSiteDb(siteId);
    await tryToStore(database.deleteRecords(CALLS_TABLE.name, { callid }));
  }

  private async make(row: QuizOfflineAttemptRecord, { callid, content }: QuizCall, siteId: string): Promise<void> {
    const { answers, timeup }: QuizParcel = JSON.parse(content);
    const site = await this.sites.getSite(siteId);
    const args = { attemptid: row.id, answers, preflightData: await this.attempts.readPreflight(row) };
    const options = { callid, outdates: QUIZ_CACHE };
    try {
      const { sequences } = await (timeup === undefined
        ? site.write('mod_quiz_save_answers', args, options)
        : site.write('mod_quiz_submit_answers', { ...args, finish: false, timeup }, options));
      await this.questions.noteTaken(placeOf(row), answers, sequences, siteId);
    } catch (error) {
      if (CoreError.isRefusal(error)) {
        await this.end(row, callid, siteId);
      }
      throw error;
    }
    await this.end(row, callid, siteId);
  }

  /** Handing in, and buttons of questions. Should that fail the user asks for it again, or goes on with the attempt. */
  private async act(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    finish: boolean,
    buttons: QuizAnswers = {},
  ): Promise<void> {
    const kept = await this.questions.getKept(placeOf(row), siteId);
    // What was typed into the page has led its question on since.
    const follow = (name: string, value: string) =>
      kept.find(({ answers, check }) => check?.name === name && answers[name] === value)?.check?.value ?? value;
    const pressed = Object.entries(buttons).map(([name, value]) => [name, follow(name, value)]);
    const answers: QuizAnswers = Object.fromEntries(pressed);
    const preflightData = await this.attempts.readPreflight(row);
    const site = await this.sites.getSite(siteId);
    const args = { attemptid: row.id, answers, finish, timeup: false, preflightData };
    try {
      const { sequences } = await site.write('mod_quiz_submit_answers', args, { outdates: QUIZ_CACHE });
      await this.questions.noteTaken(placeOf(row), answers, sequences, siteId);
    } catch (error) {
      if (!finish || !CoreError.isSilence(error) || !(await this.isFinished(row, siteId))) {
        throw error;
      }
    }
  }

  /** The site may have done it, and only not have said so. */
  private async isFinished({ id, quizid }: QuizOfflineAttemptRecord, siteId: string): Promise<boolean> {
    const attempts = await this.answers.readAttemptsAnew(quizid, siteId).catch(() => []);
    return attempts.some((attempt) => attempt.id === id && attempt.state === 'finished');
  }

  private async setAside(
    { id: attemptid, quizid, courseid, name, preflight }: QuizOfflineAttemptRecord,
    questions: readonly CoreKeptQuestion[],
    error: CoreError,
    siteId: string,
  ): Promise<void> {
    for (const question of questions) {
      const { slot, answers, words, check = { name: '', value: '' } } = question;
      const { name: checkname, value: checkvalue } = check;
      const own = { slot, answers, words, checkname, checkvalue, shown: answers[checkname] ?? '' };
      await this.refused.keepRefused({ attemptid, quizid, courseid, name, preflight, ...own }, error, siteId);
      await this.questions.drop(placeOf({ id: attemptid, quizid }), question, siteId);
    }
  }
}

/** Whether the attempt takes no answers any more. */
export function isAttemptOver(error: unknown): error is CoreError {
  return CoreError.isRefusal(error, OVER);
}

function addCheck({ answers, check }: CoreKeptQuestion): QuizAnswers {
  return check ? { ...answers, [check.name]: check.value } : answers;
}
