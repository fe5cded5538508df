import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { AssignOfflineGradeRecord } from '../assign.records';
import { SUBMISSIONS_GRADES_TABLE } from '../assign.tables';

/** Grades that were given and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignOfflineGrades extends CoreOfflineStore<AssignOfflineGradeRecord> {
  constructor() {
    super(SUBMISSIONS_GRADES_TABLE, 'known');
  }

  /** Nothing when there is none for this learner. */
  async getSubmissionGrade(
    assignid: number,
    userid: number,
    siteId?: string,
  ): Promise<CoreOfflineRow<AssignOfflineGradeRecord> | undefined> {
    const [stored] = await this.find({ assignid, userid }, siteId);
    return stored;
  }
}
