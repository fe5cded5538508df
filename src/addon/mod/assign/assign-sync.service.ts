import { Injectable, inject } from '@angular/core';
import { CoreJoinedSync } from '@core/sync/activity-sync';
import { AddonModAssignGradeSync } from './grading/grade-sync.service';
import { AddonModAssignSubmissionSync } from './submission/submission-sync.service';

/** The user's own work, and grades for that of others. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncProvider extends CoreJoinedSync {
  constructor() {
    super([inject(AddonModAssignSubmissionSync), inject(AddonModAssignGradeSync)]);
  }
}
