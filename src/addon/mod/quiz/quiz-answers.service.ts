import { Injectable, inject } from '@angular/core';
import type { QuizAttemptState, QuizPreflightData } from '@contract/quiz';
import type { SiteAnswer } from '@contract/functions';
import {
  type CoreAttemptPlace,
  type CoreKeptQuestion,
  CoreQuestionProvider,
  isAnswerTo,
} from '@core/question/question.service';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreError } from '@core/services/error';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import type { QuizNavigationEntry } from './quiz.records';

export const QUIZ_COMPONENT = 'AddonModQuiz';
/** Whatever changes an attempt changes what the site says of its quiz, too. */
export const QUIZ_CACHE = 'AddonModQuiz:';

export type QuizPage = SiteAnswer<'mod_quiz_get_attempt_page'>;

/** What is done with an attempt besides answering it. */
export interface QuizDelivery {
  readonly preflightData: QuizPreflightData;
  readonly finish?: boolean;
  readonly timeup?: boolean;
  /** The buttons that were pressed, by their form names. */
  readonly buttons?: QuizAnswers;
}

/**
 * The questions of attempts, and the answers on their way to the site. What is typed is kept on the device first and sent
 * from there, so that neither a reload nor an answer of the site that gets lost does any harm.
 */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAnswers {
  private readonly app = inject(CoreAppProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly questions = inject(CoreQuestionProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(CoreSyncProvider);

  /** A page of the attempt, with what was answered on this device. */
  async getPage(
    quizId: number,
    attemptId: number,
    page: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizPage> {
    const read = await this.readPage(attemptId, page, preflightData, siteId);
    const kept = await this.questions.getKept(placeOf(quizId, attemptId), siteId);
    return { ...read, questions: await this.questions.restore(read.questions, kept) };
  }

  /** Every question of the attempt, with how far it is answered on the site and on this device. */
  async getSummary(
    quizId: number,
    attemptId: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizNavigationEntry[]> {
    const questions = await this.readSummary(attemptId, preflightData, siteId);
    const kept = await this.questions.getKept(placeOf(quizId, attemptId), siteId);
    return questions.map((question) => {
      const own = kept.find(({ slot, waits }) => waits && slot === question.slot);
      return own && question.number ? { ...question, ...this.describe(own) } : question;
    });
  }

  /** All questions of these pages, as they were read last. What the site does not give any more is left out. */
  async getQuestions(
    attemptId: number,
    pages: ReadonlySet<number>,
    preflightData: QuizPreflightData,
  ): Promise<QuizQuestionRecord[]> {
    const reading = [...pages].map((page) =>
      this.readPage(attemptId, page, preflightData, undefined, { preferCache: true }).catch(() => undefined),
    );
    return (await Promise.all(reading)).flatMap((page) => page?.questions ?? []);
  }

  /** Keeps what stands in the form of a page. */
  async keep(
    quizId: number,
    attemptId: number,
    questions: readonly QuizQuestionRecord[],
    answers: QuizAnswers,
    siteId?: string,
  ): Promise<void> {
    await this.questions.keep(placeOf(quizId, attemptId), questions, answers, siteId);
  }

  /** The site keeps what was typed, and marks nothing. */
  async save(quizId: number, attemptId: number, preflightData: QuizPreflightData, siteId?: string): Promise<void> {
    const place = placeOf(quizId, attemptId);
    const site = await this.sites.getSite(siteId);
    const kept = (await this.questions.getKept(place, siteId)).filter(({ waits }) => waits);
    const { taken } = await this.deliver(place, kept, preflightData, siteId, (answers) =>
      site.write('mod_quiz_save_answers', { attemptid: attemptId, answers, preflightData }, { outdates: QUIZ_CACHE }),
    );
    await this.questions.markSaved(place, taken, siteId);
  }

  /** Sends all that the site has not got yet. An attempt of which answers were lost on the way is not finished. */
  async send(
    quizId: number,
    attemptId: number,
    { preflightData, finish = false, timeup = false, buttons = {} }: QuizDelivery,
    callid: string,
    siteId?: string,
  ): Promise<QuizAttemptState> {
    const place = placeOf(quizId, attemptId);
    const site = await this.sites.getSite(siteId);
    const kept = (await this.questions.getKept(place, siteId)).filter(({ waits }) => waits);
    const send = (answers: QuizAnswers, isComplete: boolean, isAgain: boolean) => {
      const wishes = { finish: finish && isComplete, timeup, preflightData };
      const args = { attemptid: attemptId, answers: { ...answers, ...buttons }, ...wishes };
      const options = { callid: isAgain ? `${callid}-again` : callid, outdates: QUIZ_CACHE };
      return site.write('mod_quiz_submit_answers', args, options);
    };
    const delivery = this.noteSending(place, kept, siteId, () =>
      this.deliver(place, kept, preflightData, siteId, send),
    );
    const sent = await delivery.catch(async (error) => {
      if (!(finish && kept.length && error instanceof CoreError && error.errorcode === 'timeover')) {
        throw error;
      }
      // These answers come too late. What the site has of the attempt may still be handed in.
      await this.giveUp(quizId, attemptId, siteId);
      return undefined;
    });
    if (!sent) {
      return this.send(quizId, attemptId, { preflightData, finish }, `${callid}-late`, siteId);
    }
    const { answer, taken } = sent;
    await (answer.state === 'finished'
      ? this.questions.forget(place, undefined, siteId)
      : this.noteTaken(place, kept, taken, siteId));
    if (taken.length < kept.length) {
      const lost = kept.filter(({ slot }) => !taken.some((question) => question.slot === slot));
      await this.warn(quizId, `addon.mod_quiz.warningdatadiscarded${finish ? 'fromfinished' : ''}`, lost, siteId);
    }
    return answer.state;
  }

  /** The site takes no more answers to this attempt. The user is told what was typed and has not reached it. */
  async giveUp(quizId: number, attemptId: number, siteId?: string): Promise<void> {
    const place = placeOf(quizId, attemptId);
    const lost = (await this.questions.getKept(place, siteId)).filter(({ waits, saved }) => waits && !saved);
    if (lost.length) {
      await this.warn(quizId, 'addon.mod_quiz.warningattemptfinished', lost, siteId);
    }
    await this.questions.forget(place, undefined, siteId);
  }

  /** Gives up what still waits for these attempts: their time went on while the app was closed, for instance. */
  async giveUpFinished(quizId: number, finished: readonly number[], siteId?: string): Promise<void> {
    const kept = await this.questions.getAttemptIds({ component: QUIZ_COMPONENT, componentid: quizId }, siteId);
    await Promise.all(kept.filter((id) => finished.includes(id)).map((id) => this.giveUp(quizId, id, siteId)));
  }

  /** Should the answer of the site get lost, nobody knows whether it has taken them. */
  private async noteSending<Answer>(
    place: CoreAttemptPlace,
    kept: readonly CoreKeptQuestion[],
    siteId: string | undefined,
    send: () => Promise<Answer>,
  ): Promise<Answer> {
    if (!this.app.isOnline()) {
      return send();
    }
    const asked = kept.map((question) => ({ ...question, sent: true, saved: true }));
    await this.questions.write(place, asked, siteId);
    try {
      return await send();
    } catch (error) {
      if (error instanceof CoreError && error.kind === 'refused') {
        await this.questions.write(place, kept, siteId);
      }
      throw error;
    }
  }

  /** What was typed while they were on their way still has to go. */
  private async noteTaken(
    place: CoreAttemptPlace,
    kept: readonly CoreKeptQuestion[],
    taken: readonly CoreKeptQuestion[],
    siteId?: string,
  ): Promise<void> {
    const unchanged = new Set((await this.questions.findUnchanged(place, kept, siteId)).map(({ slot }) => slot));
    const done = taken.filter(({ slot }) => unchanged.has(slot));
    await this.questions.write(
      place,
      done.map((question) => ({ ...question, waits: false, sent: true })),
      siteId,
    );
  }

  /**
   * Sends the answers, and once more when questions have changed on the site: those that this device itself had answered
   * there go on from where they are now, the others keep what somebody answered elsewhere.
   */
  private async deliver<Answer>(
    place: CoreAttemptPlace,
    kept: readonly CoreKeptQuestion[],
    preflightData: QuizPreflightData,
    siteId: string | undefined,
    send: (answers: QuizAnswers, isComplete: boolean, isAgain: boolean) => Promise<Answer>,
  ): Promise<{ readonly answer: Answer; readonly taken: readonly CoreKeptQuestion[] }> {
    try {
      return { answer: await send(join(kept), true, false), taken: kept };
    } catch (error) {
      if (!(error instanceof CoreError && error.errorcode === 'changed')) {
        throw error;
      }
      const taken = await this.followSite(place.attemptid, kept, preflightData, siteId);
      return { answer: await send(join(taken), taken.length === kept.length, true), taken };
    }
  }

  private async followSite(
    attemptId: number,
    kept: readonly CoreKeptQuestion[],
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<CoreKeptQuestion[]> {
    const site = await this.sites.getSite(siteId);
    const taken: CoreKeptQuestion[] = [];
    await site.requireNewAnswers(async () => {
      const summary = await this.readSummary(attemptId, preflightData, siteId);
      const answered = summary.filter(({ slot }) => kept.some((question) => question.slot === slot));
      for (const page of new Set(answered.map((question) => question.page))) {
        const { questions } = await this.readPage(attemptId, page, preflightData, siteId);
        taken.push(...questions.flatMap((question) => followQuestion(question, kept)));
      }
    });
    return taken;
  }

  /** A password among the data of the rules must not get into the cache. */
  private async readPage(
    attemptid: number,
    page: number,
    preflightData: QuizPreflightData,
    siteId?: string,
    options?: CoreReadOptions,
  ): Promise<QuizPage> {
    const site = await this.sites.getSite(siteId);
    const args = { attemptid, page, preflightData };
    return site.read('mod_quiz_get_attempt_page', args, { ...cacheOf(attemptid, `page:${page}`), ...options });
  }

  /** Every question of the attempt, as the site has it. */
  async readSummary(
    attemptid: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizNavigationEntry[]> {
    const site = await this.sites.getSite(siteId);
    const args = { attemptid, preflightData };
    const { questions } = await site.read('mod_quiz_get_attempt_summary', args, cacheOf(attemptid, 'summary'));
    return questions;
  }

  private describe({ state }: CoreKeptQuestion): Pick<QuizNavigationEntry, 'status' | 'stateClass'> {
    const status = { todo: 'notyetanswered', incomplete: 'invalidanswer', complete: 'answersaved' }[state];
    return { status: this.lang.instant(`core.question.${status}`), stateClass: `core-question-${status}` };
  }

  private async warn(
    quizId: number,
    key: string,
    lost: readonly CoreKeptQuestion[],
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    const refused = lost.flatMap(({ answers }) => Object.values(answers)).filter((value) => /\p{L}{2}/u.test(value));
    await this.sync.addWarning(
      QUIZ_COMPONENT,
      quizId,
      { warning: this.lang.instant(key), refused: refused.join('\n') },
      siteId,
    );
  }
}

function placeOf(componentid: number, attemptid: number): CoreAttemptPlace {
  return { component: QUIZ_COMPONENT, componentid, attemptid };
}

function cacheOf(attemptId: number, part: string): CoreReadOptions {
  return { cacheKey: `${QUIZ_CACHE}attempt:${attemptId}:${part}`, getCacheUsingCacheKey: true };
}

function join(kept: readonly CoreKeptQuestion[]): QuizAnswers {
  return Object.assign({}, ...kept.map(({ answers }) => answers));
}

function followQuestion(question: QuizQuestionRecord, kept: readonly CoreKeptQuestion[]): CoreKeptQuestion[] {
  const own = kept.find(({ slot }) => slot === question.slot);
  if (!own || question.readOnly || !(own.sent || isAnswerTo(question, own.answers))) {
    return [];
  }
  return [{ ...own, answers: { ...own.answers, [question.seqCheck.name]: question.seqCheck.value } }];
}
