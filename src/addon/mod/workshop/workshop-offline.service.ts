import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type {
  AddonModWorkshopOfflineAssessment,
  AddonModWorkshopOfflineEvaluation,
  AddonModWorkshopOfflineSubmission,
} from './workshop.records';
import { ASSESSMENTS_TABLE, EVALUATIONS_TABLE, SUBMISSIONS_TABLE } from './workshop.table';

/** What the user did with submissions and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineProvider extends CoreOfflineStore<AddonModWorkshopOfflineSubmission> {
  constructor() {
    super(SUBMISSIONS_TABLE, 'known');
  }
}

/** Assessments that the user made and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineAssessments extends CoreOfflineStore<AddonModWorkshopOfflineAssessment> {
  constructor() {
    super(ASSESSMENTS_TABLE, 'known');
  }
}

/** What teachers have evaluated and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineEvaluations extends CoreOfflineStore<AddonModWorkshopOfflineEvaluation> {
  constructor() {
    super(EVALUATIONS_TABLE, 'known');
  }
}
