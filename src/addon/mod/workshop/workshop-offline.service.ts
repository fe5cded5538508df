import { Injectable } from '@angular/core';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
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

  protected override async withFiles(
    row: AddonModWorkshopOfflineSubmission,
    step: CoreFilesStep,
  ): Promise<AddonModWorkshopOfflineSubmission> {
    return row.attachments === null ? row : { ...row, attachments: await step(row.attachments) };
  }
}

/** Assessments that the user made and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineAssessments extends CoreOfflineStore<AddonModWorkshopOfflineAssessment> {
  constructor() {
    super(ASSESSMENTS_TABLE, 'known');
  }

  protected override async withFiles(
    row: AddonModWorkshopOfflineAssessment,
    step: CoreFilesStep,
  ): Promise<AddonModWorkshopOfflineAssessment> {
    return row.attachments === null ? row : { ...row, attachments: await step(row.attachments) };
  }
}

/** What teachers have evaluated and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineEvaluations extends CoreOfflineStore<AddonModWorkshopOfflineEvaluation> {
  constructor() {
    super(EVALUATIONS_TABLE, 'known');
  }
}
