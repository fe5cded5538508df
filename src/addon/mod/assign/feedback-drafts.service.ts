import { Injectable, inject } from '@angular/core';
import { CoreStoredDrafts } from '@core/sync/stored-drafts.service';
import type { AssignPluginRecord } from './assign.records';

/** What a teacher has entered for one part of a learner's feedback. It stays until the grade is saved or given up. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDrafts {
  private readonly drafts = inject(CoreStoredDrafts);

  async read(assignId: number, userId: number, plugin: AssignPluginRecord, siteId?: string): Promise<unknown> {
    const draft = await this.drafts.read(getId(assignId, userId, plugin), siteId);
    return draft && JSON.parse(draft);
  }

  save(assignId: number, userId: number, plugin: AssignPluginRecord, data: unknown, siteId?: string): Promise<void> {
    return this.drafts.save(getId(assignId, userId, plugin), JSON.stringify(data), siteId);
  }

  discard(assignId: number, userId: number, plugin: AssignPluginRecord, siteId?: string): Promise<void> {
    return this.drafts.delete(getId(assignId, userId, plugin), siteId);
  }
}

function getId(assignId: number, userId: number, { type }: AssignPluginRecord): string {
  return `mod_assign:${assignId}:feedback:${userId}:${type}`;
}
