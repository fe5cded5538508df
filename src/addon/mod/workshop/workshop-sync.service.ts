import { Injectable, inject } from '@angular/core';
import type { CoreActivitySync } from '@core/course/activity-index-base';
import { settleAll } from '@core/services/settle-all';
import { AddonModWorkshopAssessmentSync } from './assessment-sync.service';
import { AddonModWorkshopEvaluationSync } from './evaluation/evaluation-sync.service';
import { AddonModWorkshopSubmissionSync } from './submission-sync.service';
import { AUTO_SYNCED } from './workshop.records';

/** All that waits of a workshop, by its id. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSyncProvider implements CoreActivitySync {
  readonly autoSyncedEvent = AUTO_SYNCED;

  private readonly roads: readonly CoreActivitySync[] = [
    inject(AddonModWorkshopSubmissionSync),
    inject(AddonModWorkshopAssessmentSync),
    inject(AddonModWorkshopEvaluationSync),
  ];

  async getStored(workshopId: number, siteId?: string) {
    return (await Promise.all(this.roads.map((road) => road.getStored(workshopId, siteId)))).flat();
  }

  async getRefused(workshopId: number, siteId?: string) {
    return (await Promise.all(this.roads.map((road) => road.getRefused(workshopId, siteId)))).flat();
  }

  /** Answers whether there was anything that the site took or refused. */
  async syncStored(workshopId: number, siteId?: string): Promise<boolean> {
    const sent = this.roads.map((road) => road.syncStored(workshopId, siteId));
    await settleAll(sent);
    return (await Promise.all(sent)).includes(true);
  }

  /** All of them keep what there is to tell under the workshop. */
  showWarnings(workshopId: number, siteId?: string): Promise<void> {
    return this.roads[0].showWarnings(workshopId, siteId);
  }
}
