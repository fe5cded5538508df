import { Injectable, inject } from '@angular/core';
import { CoreJoinedSync } from '@core/sync/activity-sync';
import { AddonModWorkshopAssessmentSync } from './assessment-sync.service';
import { AddonModWorkshopEvaluationSync } from './evaluation/evaluation-sync.service';
import { AddonModWorkshopSubmissionSync } from './submission-sync.service';

@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSyncProvider extends CoreJoinedSync {
  constructor() {
    super([
      inject(AddonModWorkshopSubmissionSync),
      inject(AddonModWorkshopAssessmentSync),
      inject(AddonModWorkshopEvaluationSync),
    ]);
  }
}
