import { Injectable, inject } from '@angular/core';
import type { CoreActivitySync } from '@core/course/activity-index-base';
import { settleAll } from '@core/services/settle-all';
import { AUTO_SYNCED } from './assign.records';
import { AddonModAssignGradeSync } from './grading/grade-sync.service';
import { AddonModAssignSubmissionSync } from './submission/submission-sync.service';

/** All that waits for an assignment, by its id: the user's own work, and grades for that of others. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncProvider implements CoreActivitySync {
  readonly autoSyncedEvent = AUTO_SYNCED;

  private readonly grades = inject(AddonModAssignGradeSync);
  private readonly submissions = inject(AddonModAssignSubmissionSync);

  async getStored(assignId: number, siteId?: string) {
    const grades = await this.grades.getStoredOf(assignId, siteId);
    return [...(await this.submissions.getStored(assignId, siteId)), ...grades];
  }

  async getRefused(assignId: number, siteId?: string) {
    const grades = await this.grades.getStoredOf(assignId, siteId);
    const ids = new Set(grades.map((row) => this.grades.getSyncId(row)));
    const refused = await Promise.all([...ids].map((id) => this.grades.getRefused(id, siteId)));
    return [...(await this.submissions.getRefused(assignId, siteId)), ...refused.flat()];
  }

  /** Answers whether there was anything that the site took or refused. */
  async syncStored(assignId: number, siteId?: string): Promise<boolean> {
    const grades = await this.grades.getStoredOf(assignId, siteId);
    let hasLeft = false;
    const send = async (sent: Promise<boolean>) => {
      hasLeft = (await sent) || hasLeft;
    };
    await settleAll([
      send(this.submissions.syncStored(assignId, siteId)),
      ...grades.map((row) => send(this.grades.syncStored(this.grades.getSyncId(row), siteId))),
    ]);
    return hasLeft;
  }

  /** Both services keep them under the assignment. */
  showWarnings(assignId: number, siteId?: string): Promise<void> {
    return this.submissions.showWarnings(assignId, siteId);
  }
}
