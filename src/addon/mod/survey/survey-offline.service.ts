import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModSurveyOfflineAnswers } from './survey.records';
import { SURVEY_TABLE } from './survey.table';

@Injectable({ providedIn: 'root' })
export class AddonModSurveyOfflineProvider extends CoreOfflineStore<AddonModSurveyOfflineAnswers> {
  constructor() {
    super(SURVEY_TABLE);
  }
}
