import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { QuizOfflineAttemptRecord } from './quiz.records';
import { ATTEMPTS_TABLE } from './quiz.table';

/** Attempts that wait on the device. Their answers lie with `CoreQuestionProvider`. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizOfflineProvider extends CoreOfflineStore<QuizOfflineAttemptRecord> {
  static readonly ATTEMPTS_TABLE = ATTEMPTS_TABLE.name;

  constructor() {
    super(ATTEMPTS_TABLE);
  }
}
