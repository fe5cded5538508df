/*
 * Keeps survey answers in the shared offline store and tidies them on reading.
 */
import { Injectable } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { AddonModSurveyOfflineAnswers } from './survey.records';
import { SURVEY_TABLE } from './survey.table';

@Injectable({ providedIn: 'root' })
export class AddonModSurveyOfflineProvider extends CoreOfflineStore<AddonModSurveyOfflineAnswers> {
  constructor() {
    super(SURVEY_TABLE);
  }

  protected override read(record: CoreRecord): CoreOfflineRow<AddonModSurveyOfflineAnswers> {
    // Object.values accepts a list as well as an object with keys. Missing answers become an empty
    // list, and entries without a name are dropped.
    const row = super.read(record);
    return { ...row, answers: Object.values(row.answers ?? []).filter((answer) => answer?.name) };
  }
}
