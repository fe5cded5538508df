import { Injectable, inject } from '@angular/core';
import type { QuestionValue } from '@contract/questions';
import type { QuizSequences } from '@contract/quiz';
import type { CoreDatabase, CoreRecord } from '@core/services/database';
import { CoreTurns } from '@core/services/turns';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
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

/** What was answered on this device. */
export interface CoreKeptQuestion {
  readonly slot: number;
  readonly state: CoreQuestionProgress;
  /** By the form names of the question. Among them is the sequence check with which the page had come. */
  readonly answers: QuizAnswers;
  /** The same as people read it: HTML. */
  readonly words: string;
  /** Whether the site still has to get them. */
  readonly waits: boolean;
  /** The sequence check under which they go. Earlier versions had no other one than that of the page. */
  readonly check?: QuestionValue;
}

interface QuestionRow extends CoreRecord {
  slot: number;
  state: CoreQuestionProgress;
  waits: number | null;
  words: string;
  checkname: string | null;
  checkvalue: string | null;
}

/**
 * Keeps what is typed into the questions of an attempt, from the first word on: pages show it again after a reload, and it
 * is sent from here.
 */
@Injectable({ providedIn: 'root' })
export class CoreQuestionProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly delegate = inject(CoreQuestionDelegate);
  /** One change after the other, so that none goes back behind the one before. */
  private readonly turns = new CoreTurns();
  /** What the device has no room for yet, by database and attempt. */
  private readonly unstored = new Map<string, readonly CoreKeptQuestion[]>();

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
    const stored = questions.map(({ slot, state, words, waits, checkname, checkvalue }) => ({
      slot,
      state,
      words,
      // The previous app kept only what waits.
      waits: waits !== 0,
      check: checkname ? { name: checkname, value: checkvalue! } : undefined,
      answers: Object.fromEntries(answers.filter((own) => own.slot === slot).map(({ name, value }) => [name, value])),
    }));
    return replace(stored, this.unstored.get(nameOf(database, place)));
  }

  async getWaiting(place: CoreAttemptPlace, siteId?: string): Promise<CoreKeptQuestion[]> {
    return (await this.getKept(place, siteId)).filter(({ waits }) => waits);
  }

  /**
   * Keeps what the user has answered. Questions without an answer among these are left out. Fails on a full device, from
   * which the answers can still be sent.
   */
  async keep(
    place: CoreAttemptPlace,
    questions: readonly QuizQuestionRecord[],
    answers: QuizAnswers,
    siteId?: string,
  ): Promise<void> {
    await this.delegate.whenLoaded();
    await this.change(place, siteId, (earlier) =>
      questions.flatMap((question) => {
        const own = pickAnswers(answers, findFormNames(question));
        const before = earlier.find(({ slot }) => slot === question.slot);
        const isAnswered = Object.keys(own).some((name) => name !== question.seqCheck.name);
        if (question.readOnly || !isAnswered || (before && isSame(before.answers, own))) {
          return [];
        }
        return {
          slot: question.slot,
          state: this.delegate.getProgress(question, own) ?? 'complete',
          answers: own,
          words: this.delegate.describe(question, own),
          waits: true,
          // Nobody has seen what the site may have below answers that wait.
          check: (before && (before.waits || isAnswerTo(question, before)) && before.check) || question.seqCheck,
        };
      }),
    );
  }

  /** The site has `sent`, and these sequence checks since. What was typed meanwhile still has to go, under the new ones. */
  async noteTaken(
    place: CoreAttemptPlace,
    sent: QuizAnswers,
    sequences: QuizSequences,
    siteId?: string,
  ): Promise<void> {
    const noting = this.change(place, siteId, (kept) =>
      kept.flatMap((question) => {
        const { slot, answers, check } = question;
        const value = sequences[slot];
        // Another call may have told it already, and later ones more.
        if (value === undefined || (check && sent[check.name] !== check.value)) {
          return [];
        }
        const isTaken = Object.keys(answers).every((name) => name === check?.name || sent[name] === answers[name]);
        return { ...question, waits: question.waits && !isTaken, check: check && { ...check, value } };
      }),
    );
    await tryToStore(noting);
  }

  /**
   * The site has just shown these questions. Those that stand there as before it took an answer, such as after a return to
   * an earlier copy of the site, get it again: under the same sequence check, so that the site tells whether it misses it.
   */
  async noteShown(place: CoreAttemptPlace, questions: readonly QuizQuestionRecord[], siteId?: string): Promise<void> {
    const noting = this.change(place, siteId, (kept) =>
      kept.flatMap((own) => {
        const question = questions.find(({ slot, readOnly }) => slot === own.slot && !readOnly);
        const isEarlier = question && isAnswerTo(question, own) && own.check?.value !== question.seqCheck.value;
        return isEarlier && !own.waits ? [{ ...own, waits: true }] : [];
      }),
    );
    await tryToStore(noting);
  }

  /** What was typed into the page that had the sequence check `shown` goes under this one from now on. */
  async rebase(place: CoreAttemptPlace, slot: number, shown: string, value: string, siteId?: string): Promise<void> {
    const noting = this.change(place, siteId, (kept) =>
      kept.flatMap((question) => {
        const { check, answers } = question;
        const isMeant = check && question.slot === slot && answers[check.name] === shown;
        return isMeant ? { ...question, check: { ...check, value } } : [];
      }),
    );
    await tryToStore(noting);
  }

  /** The questions as if the site had sent them with what was answered on this device. */
  async restore(
    questions: readonly QuizQuestionRecord[],
    kept: readonly CoreKeptQuestion[],
  ): Promise<QuizQuestionRecord[]> {
    // A page that comes back after a reload may be the first to ask.
    await this.delegate.whenLoaded();
    return questions.map((question) => {
      const own = kept.find(({ slot }) => slot === question.slot);
      return own && !question.readOnly && (own.waits || isAnswerTo(question, own))
        ? restoreCertainty(this.delegate.restore(question, own.answers), own.answers)
        : question;
    });
  }

  /** All answers of the attempt. */
  forget(place: CoreAttemptPlace, siteId?: string): Promise<void> {
    return this.turns.take(() => this.delete(place, siteId));
  }

  /** The question as it was kept. What the user has answered since stays. */
  drop(place: CoreAttemptPlace, { slot, answers }: CoreKeptQuestion, siteId?: string): Promise<void> {
    return this.turns.take(async () => {
      const now = (await this.getKept(place, siteId)).find((question) => question.slot === slot);
      await (now && isSame(now.answers, answers) && this.delete(place, siteId, slot));
    });
  }

  private change(
    place: CoreAttemptPlace,
    siteId: string | undefined,
    work: (kept: readonly CoreKeptQuestion[]) => CoreKeptQuestion[],
  ): Promise<void> {
    return this.turns.take(async () => {
      const database = await this.sites.getSiteDb(siteId);
      const name = nameOf(database, place);
      const changed = work(await this.getKept(place, siteId));
      const due = replace(this.unstored.get(name) ?? [], changed);
      if (due.length) {
        this.unstored.set(name, due);
        await this.write(place, due, database);
        this.unstored.delete(name);
      }
    });
  }

  /** All questions of the attempt, or one. */
  private async delete(place: CoreAttemptPlace, siteId?: string, slot?: number): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const name = nameOf(database, place);
    const unstored = this.unstored.get(name)?.filter((own) => slot !== undefined && own.slot !== slot);
    this.unstored.set(name, unstored ?? []);
    const { component, attemptid } = place;
    const conditions = { component, attemptid, ...(slot !== undefined && { slot }) };
    await database.deleteRecords(QUESTION_ANSWERS_TABLE.name, conditions);
    await database.deleteRecords(QUESTIONS_TABLE.name, conditions);
  }

  private async write(
    { component, componentid, attemptid }: CoreAttemptPlace,
    kept: readonly CoreKeptQuestion[],
    database: CoreDatabase,
  ): Promise<void> {
    const key = { component, componentid, attemptid };
    await database.insertTogether({
      [QUESTION_ANSWERS_TABLE.name]: kept.flatMap(({ slot, answers }) =>
        Object.entries(answers).map(([name, value]) => ({ ...key, slot, name, value })),
      ),
      [QUESTIONS_TABLE.name]: kept.map(({ slot, state, words, waits, check }) => ({
        ...key,
        slot,
        state,
        words,
        waits: Number(waits),
        checkname: check?.name ?? null,
        checkvalue: check?.value ?? null,
      })),
    });
  }
}

function nameOf({ name }: CoreDatabase, { component, attemptid }: CoreAttemptPlace): string {
  return `${name} ${component} ${attemptid}`;
}

function replace(earlier: readonly CoreKeptQuestion[], newer: readonly CoreKeptQuestion[] = []): CoreKeptQuestion[] {
  return [...earlier.filter(({ slot }) => !newer.some((own) => own.slot === slot)), ...newer];
}

/** Whether they were given to the question as it is now, or led to what it is now. */
function isAnswerTo({ seqCheck }: QuizQuestionRecord, { answers, check }: CoreKeptQuestion): boolean {
  return [answers[seqCheck.name], check?.value].includes(seqCheck.value);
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
