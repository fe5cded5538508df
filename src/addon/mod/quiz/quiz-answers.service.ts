import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import type { QuizAttempt, QuizPreflightData } from '@contract/quiz';
import { CoreLangProvider } from '@core/lang/lang.service';
import type { QuizQuestionRecord } from '@core/question/question.records';
import { type CoreAttemptPlace, type CoreKeptQuestion, CoreQuestionProvider } from '@core/question/question.service';
import type { CoreError } from '@core/services/error';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreAutoSynced } from '@core/sync/road';
import type { QuizNavigationEntry, QuizOfflineAttemptRecord } from './quiz.records';

export const QUIZ_COMPONENT = 'AddonModQuiz';
export const AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_quiz_autom_synced';
/** Whatever changes an attempt changes what the site says of its quiz, too. */
export const QUIZ_CACHE = 'AddonModQuiz:';

export type QuizPlace = Pick<QuizOfflineAttemptRecord, 'id' | 'quizid'>;
type SitePage = SiteAnswer<'mod_quiz_get_attempt_page'>;
/** With the reason when an old answer had to do. */
export type QuizPage = SitePage & { readonly whyOld?: CoreError };

/** Attempts and their questions, with what was answered on this device. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAnswers {
  private readonly lang = inject(CoreLangProvider);
  private readonly questions = inject(CoreQuestionProvider);
  private readonly sites = inject(CoreSitesProvider);

  /** As the site has them. */
  async readAttempts(quizid: number, siteId?: string, options?: CoreReadOptions): Promise<QuizAttempt[]> {
    const site = await this.sites.getSite(siteId);
    const cache = { ...options, cacheKey: attemptsKey(quizid) };
    return (await site.read('mod_quiz_get_attempts', { quizid }, cache)).attempts;
  }

  async readAttemptsAnew(quizid: number, siteId?: string): Promise<QuizAttempt[]> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(attemptsKey(quizid));
    return this.readAttempts(quizid, siteId);
  }

  /** The site is asked whenever it is reached. It takes the page that was read last for the one where the learner is. */
  async getPage(
    quizid: number,
    id: number,
    page: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizPage> {
    const site = await this.sites.getSite(siteId);
    const read = await this.readPageAnew(id, page, preflightData, siteId);
    const whyOld = site.whyOld(read);
    const place = placeOf({ id, quizid });
    await (whyOld ?? this.questions.noteShown(place, read.questions, siteId));
    const kept = await this.questions.getKept(place, siteId);
    return { ...read, questions: await this.questions.restore(read.questions, kept), whyOld };
  }

  /** Every question of the attempt, with how far it is answered on the site and on this device. */
  async getSummary(
    quizid: number,
    id: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizNavigationEntry[]> {
    const site = await this.sites.getSite(siteId);
    const summary = await this.readSummary(id, preflightData, siteId);
    const kept = await this.questions.getKept(placeOf({ id, quizid }), siteId);
    return summary.questions.map((question) => {
      // An old answer knows nothing of what the site has got since.
      const own = kept.find(({ slot, waits }) => slot === question.slot && (waits || site.whyOld(summary)));
      return own && question.number ? { ...question, ...this.describe(own) } : question;
    });
  }

  /** All questions of these pages, as they were read last. What the site does not give any more is left out. */
  async getQuestions(
    attemptId: number,
    pages: ReadonlySet<number>,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<QuizQuestionRecord[]> {
    const reading = [...pages].map((page) =>
      this.readPage(attemptId, page, preflightData, siteId, { preferCache: true }).catch(() => undefined),
    );
    return (await Promise.all(reading)).flatMap((page) => page?.questions ?? []);
  }

  /** The sequence check that the site wants for an answer to the question. */
  async readSequence(
    attemptId: number,
    slot: number,
    preflightData: QuizPreflightData,
    siteId: string,
  ): Promise<string | undefined> {
    const { questions } = await this.readSummary(attemptId, preflightData, siteId);
    const entry = questions.find((question) => question.slot === slot);
    const page = entry && (await this.readPageAnew(attemptId, entry.page, preflightData, siteId));
    return page?.questions.find((question) => question.slot === slot)?.seqCheck.value;
  }

  /** Every question of the attempt, as the site has it. */
  async readSummary(
    attemptid: number,
    preflightData: QuizPreflightData,
    siteId?: string,
  ): Promise<SiteAnswer<'mod_quiz_get_attempt_summary'>> {
    const site = await this.sites.getSite(siteId);
    const args = { attemptid, preflightData };
    return site.read('mod_quiz_get_attempt_summary', args, cacheOf(attemptid, 'summary'));
  }

  private async readPageAnew(
    ...place: [id: number, page: number, QuizPreflightData, siteId?: string]
  ): Promise<SitePage> {
    const [id, page, , siteId] = place;
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(cacheOf(id, `page:${page}`).cacheKey!);
    return this.readPage(...place);
  }

  /** A password among the data of the rules must not get into the cache. */
  private async readPage(
    attemptid: number,
    page: number,
    preflightData: QuizPreflightData,
    siteId?: string,
    options?: CoreReadOptions,
  ): Promise<SitePage> {
    const site = await this.sites.getSite(siteId);
    const args = { attemptid, page, preflightData };
    return site.read('mod_quiz_get_attempt_page', args, { ...cacheOf(attemptid, `page:${page}`), ...options });
  }

  private describe({ state }: CoreKeptQuestion): Pick<QuizNavigationEntry, 'status' | 'stateClass'> {
    const status = { todo: 'notyetanswered', incomplete: 'invalidanswer', complete: 'answersaved' }[state];
    return { status: this.lang.instant(`core.question.${status}`), stateClass: `core-question-${status}` };
  }
}

/** Where the answers to the attempt lie. */
export function placeOf({ id, quizid }: QuizPlace): CoreAttemptPlace {
  return { component: QUIZ_COMPONENT, componentid: quizid, attemptid: id };
}

function attemptsKey(quizId: number): string {
  return `${QUIZ_CACHE}quiz:${quizId}`;
}

function cacheOf(attemptId: number, part: string): CoreReadOptions {
  return { cacheKey: `${QUIZ_CACHE}attempt:${attemptId}:${part}`, getCacheUsingCacheKey: true };
}
