import { Injectable, inject } from '@angular/core';
import { CoreQuestionProvider } from '@core/question/question.service';
import { CoreOfflineStore } from '@core/sync/offline-store';
import { tryToStore } from '@platform/device-error';
import { Secrets } from '@platform/secrets';
import { placeOf } from './quiz-answers.service';
import type { QuizOfflineAttemptRecord, QuizPreflightData, QuizRefusedAnswer } from './quiz.records';
import { ATTEMPTS_TABLE, REFUSED_TABLE } from './quiz.table';

/** Attempts at which the user works on this device. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizOfflineProvider extends CoreOfflineStore<QuizOfflineAttemptRecord> {
  static readonly ATTEMPTS_TABLE = ATTEMPTS_TABLE.name;

  private readonly questions = inject(CoreQuestionProvider);
  private readonly secrets = inject(Secrets);

  constructor() {
    super(ATTEMPTS_TABLE);
  }

  /** Nobody submits an answer: as soon as it is typed it waits for the site. */
  override async keepTyped({ typed, ...row }: QuizOfflineAttemptRecord, siteId: string): Promise<void> {
    const storing = this.save({ ...row, callid: crypto.randomUUID(), answer: null }, siteId);
    await tryToStore(storing);
    await this.questions.keep(placeOf(row), typed!.questions, typed!.answers, siteId);
    await storing;
  }

  /** Nobody sees here whether the answers are the same. */
  override isSame(): boolean {
    return false;
  }

  /** For the field `preflight`: there may be a password in it. */
  hidePreflight(data: QuizPreflightData): Promise<string> {
    return this.secrets.encrypt(JSON.stringify(data));
  }

  async readPreflight({ preflight }: Pick<QuizOfflineAttemptRecord, 'preflight'>): Promise<QuizPreflightData> {
    return JSON.parse((await this.secrets.decrypt(preflight)) || '{}');
  }
}

/** Answers that the site did not take. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizRefusedAnswers extends CoreOfflineStore<QuizRefusedAnswer> {
  constructor() {
    super(REFUSED_TABLE, 'checkvalue');
  }
}
