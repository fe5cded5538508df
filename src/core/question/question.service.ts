import { Injectable, inject } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { findFormNames, pickAnswers } from './question-texts';
import { CoreQuestionDelegate } from './question-delegate.service';
import type { CoreQuestionProgress, QuizAnswers, QuizQuestionRecord } from './question.records';
import { QUESTIONS_TABLE, QUESTION_ANSWERS_TABLE } from './question.tables';

/** An attempt at an activity with questions. */
export interface CoreAttemptPlace {
  readonly component: string;
  /** Of the activity. */
  readonly componentid: number;
  readonly attemptid: number;
}

/** What was answered on this device, by the form names of the question, its sequence check among them. */
export interface CoreKeptQuestion {
  readonly slot: number;
  readonly state: CoreQuestionProgress;
  readonly answers: QuizAnswers;
  /** The site has not confirmed these answers. */
  readonly waits: boolean;
  /** The site may have taken an answer with this sequence check, and then has gone on to the next one by itself. */
  readonly sent: boolean;
  /** The site has these very answers or, when it did not say so, may have them. */
  readonly saved: boolean;
}

interface QuestionRow extends CoreRecord {
  slot: number;
  state: CoreQuestionProgress;
  waits: number;
  sent: number;
  saved: number;
}

/**
 * Keeps what is typed into the questions of an attempt, from the first word on: pages show it again after a reload, and it
 * is sent from here. An answer belongs to the question as it was then. Once the site sends a later one it has no effect.
 */
@Injectable({ providedIn: 'root' })
export class CoreQuestionProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly delegate = inject(CoreQuestionDelegate);

  async getKept(place: CoreAttemptPlace, siteId?: string): Promise<CoreKeptQuestion[]> {
    const database = await this.sites.getSiteDb(siteId);
    const { component, attemptid } = place;
    const [questions, answers] = await Promise.all([
      database.getRecords<QuestionRow>(QUESTIONS_TABLE.name, { component, attemptid }),
      database.getRecords<{ slot: number; name: string; value: string }>(QUESTION_ANSWERS_TABLE.name, {
        component,
        attemptid,
      }),
    ]);
    return questions.map(({ slot, state, waits, sent, saved }) => ({
      slot,
      state,
      waits: Boolean(waits),
      sent: Boolean(sent),
      saved: Boolean(saved),
      answers: Object.fromEntries(answers.filter((own) => own.slot === slot).map(({ name, value }) => [name, value])),
    }));
  }

  /** The attempts at the activity for which something is kept. */
  async getAttemptIds(
    { component, componentid }: Omit<CoreAttemptPlace, 'attemptid'>,
    siteId?: string,
  ): Promise<number[]> {
    const database = await this.sites.getSiteDb(siteId);
    const questions = await database.getRecords<{ attemptid: number }>(QUESTIONS_TABLE.name, {
      component,
      componentid,
    });
    return [...new Set(questions.map(({ attemptid }) => attemptid))];
  }

  /** Keeps the answers to these questions. What else stands among them is left out. */
  async keep(
    place: CoreAttemptPlace,
    questions: readonly QuizQuestionRecord[],
    answers: QuizAnswers,
    siteId?: string,
  ): Promise<void> {
    const [earlier] = await Promise.all([this.getKept(place, siteId), this.delegate.whenLoaded()]);
    const kept = questions
      .filter(({ readOnly }) => !readOnly)
      .map((question): CoreKeptQuestion => {
        const own = pickAnswers(answers, findFormNames(question));
        const before = earlier.find(({ slot }) => slot === question.slot);
        const sent = before !== undefined && before.sent && isAnswerTo(question, before.answers);
        const saved = before !== undefined && before.saved && isSame(before.answers, own);
        const state = this.delegate.getProgress(question, own) ?? 'complete';
        return { slot: question.slot, state, answers: own, waits: true, sent, saved };
      });
    await this.write(
      place,
      kept.filter((question) => Object.keys(question.answers).length),
      siteId,
    );
  }

  async write(place: CoreAttemptPlace, kept: readonly CoreKeptQuestion[], siteId?: string): Promise<void> {
    const { component, componentid, attemptid } = place;
    const key = { component, componentid, attemptid };
    const database = await this.sites.getSiteDb(siteId);
    await database.insertRecords(
      QUESTION_ANSWERS_TABLE.name,
      kept.flatMap(({ slot, answers }) =>
        Object.entries(answers).map(([name, value]) => ({ ...key, slot, name, value })),
      ),
    );
    await database.insertRecords(
      QUESTIONS_TABLE.name,
      kept.map(({ slot, state, ...flags }) => ({
        ...key,
        slot,
        state,
        waits: Number(flags.waits),
        sent: Number(flags.sent),
        saved: Number(flags.saved),
      })),
    );
  }

  /** Those of the questions that were not answered anew since they were read. */
  async findUnchanged(
    place: CoreAttemptPlace,
    questions: readonly CoreKeptQuestion[],
    siteId?: string,
  ): Promise<CoreKeptQuestion[]> {
    const kept = await this.getKept(place, siteId);
    return questions.filter(({ slot, answers }) =>
      kept.some((question) => question.slot === slot && isSame(answers, question.answers)),
    );
  }

  /** The site has these answers, but has not marked them yet. Those that have changed meanwhile it does not have. */
  async markSaved(place: CoreAttemptPlace, saved: readonly CoreKeptQuestion[], siteId?: string): Promise<void> {
    const same = await this.findUnchanged(place, saved, siteId);
    const { component, attemptid } = place;
    const database = await this.sites.getSiteDb(siteId);
    for (const { slot } of same) {
      await database.updateRecords(QUESTIONS_TABLE.name, { saved: 1 }, { component, attemptid, slot });
    }
  }

  /** The questions with what was answered on this device since the site sent them. */
  async restore(
    questions: readonly QuizQuestionRecord[],
    kept: readonly CoreKeptQuestion[],
  ): Promise<QuizQuestionRecord[]> {
    // A page that comes back after a reload may be the first to ask.
    await this.delegate.whenLoaded();
    return questions.map((question) => {
      const own = kept.find(({ slot }) => slot === question.slot);
      return own && !question.readOnly && isAnswerTo(question, own.answers)
        ? restoreCertainty(this.delegate.restore(question, own.answers), own.answers)
        : question;
    });
  }

  /** Of the whole attempt, or of one of its questions. */
  async forget({ component, attemptid }: CoreAttemptPlace, slot?: number, siteId?: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const place = { component, attemptid, ...(slot !== undefined && { slot }) };
    await database.deleteRecords(QUESTION_ANSWERS_TABLE.name, place);
    await database.deleteRecords(QUESTIONS_TABLE.name, place);
  }
}

/** Whether they were given to the question as it is now. */
export function isAnswerTo({ seqCheck }: QuizQuestionRecord, answers: QuizAnswers): boolean {
  return answers[seqCheck.name] === seqCheck.value;
}

function isSame(before: QuizAnswers, now: QuizAnswers): boolean {
  return Object.entries(now).every(([name, value]) => before[name] === value);
}

function restoreCertainty(question: QuizQuestionRecord, answers: QuizAnswers): QuizQuestionRecord {
  const [certainty] = question.behaviourCertaintyOptions ?? [];
  return certainty && answers[certainty.name]
    ? { ...question, behaviourCertaintySelected: answers[certainty.name] }
    : question;
}
