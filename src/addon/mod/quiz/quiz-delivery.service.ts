import { Injectable, inject } from '@angular/core';
import type { QuizAnswers } from '@contract/quiz';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type CoreKeptQuestion, CoreQuestionProvider } from '@core/question/question.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { QUIZ_CACHE, QUIZ_COMPONENT, placeOf } from './quiz-answers.service';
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
  /** Missing: the site saves the answers, and marks nothing. */
  readonly wishes?: { readonly finish: boolean; readonly timeup: boolean };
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
  private readonly attempts = inject(AddonModQuizOfflineProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly questions = inject(CoreQuestionProvider);
  private readonly refused = inject(AddonModQuizRefusedSync);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(CoreSyncProvider);

  /** Without wishes the answers are saved, and nothing is marked. Fails when the attempt takes nothing any more. */
  async send(row: QuizOfflineAttemptRecord, siteId: string, wishes?: QuizWishes): Promise<void> {
    try {
      await this.sendWaiting(row, siteId, wishes);
    } catch (error) {
      const waiting = await this.questions.getWaiting(placeOf(row), siteId);
      if (waiting.length && isRefusal(error, NOT_ALL)) {
        return this.sendEach(row, waiting, siteId, wishes);
      }
      if (waiting.length && isRefusal(error, ['timeover']) && !wishes?.timeup) {
        // What was typed before the end may still arrive.
        return this.send(row, siteId, { ...wishes, timeup: true });
      }
      if (waiting.length && isRefusal(error, OVER)) {
        await this.setAside(row, waiting, error, siteId);
        if (wishes?.finish) {
          // Without what came too late it may still be handed in.
          return this.send(row, siteId, wishes);
        }
      }
      throw error;
    }
  }

  /** One after the other, since the site takes all answers of a call or none. */
  private async sendEach(
    row: QuizOfflineAttemptRecord,
    waiting: readonly CoreKeptQuestion[],
    siteId: string,
    wishes: QuizWishes = {},
  ): Promise<void> {
    let isWhole = true;
    for (const question of waiting) {
      try {
        await this.sendWaiting(row, siteId, undefined, question.slot);
      } catch (error) {
        if (!isRefusal(error)) {
          throw error;
        }
        await this.setAside(row, [question], error, siteId);
        isWhole = false;
      }
    }
    // Nobody hands in what they have not seen.
    if (!isWhole && wishes.finish) {
      const warning = this.lang.instant('addon.mod_quiz.warningdatadiscardedfromfinished');
      await this.sync.addWarning(QUIZ_COMPONENT, row.quizid, { warning, refused: '' }, siteId);
    }
    await this.sendWaiting(row, siteId, { ...wishes, finish: wishes.finish && isWhole });
  }

  /** All that waits, or the answer to one question. Does nothing when there is nothing to say. */
  private async sendWaiting(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    wishes?: QuizWishes,
    slot?: number,
  ): Promise<void> {
    for (let isOwn = false; !isOwn; ) {
      const parcel = await this.pack(row, siteId, wishes, slot);
      if (!parcel) {
        return;
      }
      const content = JSON.stringify(parcel);
      const call = await this.begin(row, { callid: crypto.randomUUID(), content }, siteId);
      isOwn = call.content === content;
      try {
        await this.make(row, call, siteId);
      } catch (error) {
        if (isOwn || !isRefusal(error)) {
          throw error;
        }
      }
    }
  }

  private async pack(
    row: QuizOfflineAttemptRecord,
    siteId: string,
    wishes?: QuizWishes,
    slot?: number,
  ): Promise<QuizParcel | undefined> {
    const { buttons = {}, finish = false, timeup = false } = wishes ?? {};
    const kept = await this.questions.getKept(placeOf(row), siteId);
    const waiting = kept.filter((question) => question.waits && (slot === undefined || question.slot === slot));
    const checks = join(kept.map(({ check }) => (check ? { [check.name]: check.value } : {})));
    const pressed = Object.entries(buttons).map(([name, value]) => [name, checks[name] ?? value]);
    const answers = {
      ...join(waiting.map(addCheck)),
      ...Object.fromEntries(pressed),
    };
    const isEmpty = !Object.keys(answers).length && !finish && !timeup;
    return isEmpty ? undefined : { answers, wishes: wishes && { finish, timeup } };
  }

  /** Gives the call that waits for its answer: this one, unless there is another. */
  private async begin({ id: attemptid }: QuizOfflineAttemptRecord, call: QuizCall, siteId: string): Promise<QuizCall> {
    const database = await this.sites.getSiteDb(siteId);
    const sql = `insert or ignore into ${CALLS_TABLE.name} (attemptid, callid, content) values (?, ?, ?)`;
    await database.query(sql, [attemptid, call.callid, call.content]);
    const [waiting = call] = await database.getRecords<QuizCall>(CALLS_TABLE.name, { attemptid });
    return waiting;
  }

  private async make(row: QuizOfflineAttemptRecord, { callid, content }: QuizCall, siteId: string): Promise<void> {
    const { answers, wishes }: QuizParcel = JSON.parse(content);
    const site = await this.sites.getSite(siteId);
    const args = { attemptid: row.id, answers, preflightData: await this.attempts.readPreflight(row) };
    const options = { callid, outdates: QUIZ_CACHE };
    const end = () => site.getDb().deleteRecords(CALLS_TABLE.name, { callid });
    try {
      const answer = await (wishes
        ? site.write('mod_quiz_submit_answers', { ...args, ...wishes }, options)
        : site.write('mod_quiz_save_answers', args, options));
      await this.questions.noteTaken(placeOf(row), answers, answer.sequences, siteId);
      if ('state' in answer && answer.state === 'finished') {
        await this.questions.forget(placeOf(row), undefined, siteId);
      }
    } catch (error) {
      if (isRefusal(error)) {
        await end();
      }
      throw error;
    }
    await end();
  }

  private async setAside(
    { id: attemptid, quizid, courseid, name, preflight }: QuizOfflineAttemptRecord,
    questions: readonly CoreKeptQuestion[],
    error: CoreError,
    siteId: string,
  ): Promise<void> {
    for (const { slot, answers, words, check = { name: '', value: '' } } of questions) {
      const { name: checkname, value: checkvalue } = check;
      const own = { slot, answers, words, checkname, checkvalue, shown: answers[checkname] ?? '' };
      await this.refused.keepRefused({ attemptid, quizid, courseid, name, preflight, ...own }, error, siteId);
      await this.questions.forget(placeOf({ id: attemptid, quizid }), slot, siteId);
    }
  }
}

/** Whether the attempt takes no answers any more. */
export function isAttemptOver(error: unknown): error is CoreError {
  return isRefusal(error, OVER);
}

function isRefusal(error: unknown, codes?: readonly string[]): error is CoreError {
  return error instanceof CoreError && error.kind === 'refused' && (codes?.includes(error.errorcode!) ?? true);
}

function addCheck({ answers, check }: CoreKeptQuestion): QuizAnswers {
  return check ? { ...answers, [check.name]: check.value } : answers;
}

function join(records: readonly QuizAnswers[]): QuizAnswers {
  return Object.assign({}, ...records);
}
