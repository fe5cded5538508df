import { Injectable, inject } from '@angular/core';
import type { EditorText } from '@contract/assignment';
import type { AssignPluginRecord } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignFeedbackDrafts } from '../feedback-drafts.service';
import { AddonModAssignOfflineGrades } from '../grading/offline-grades.service';

export interface AssignComment {
  /** Site HTML. */
  readonly text: string;
  /** False for what is only on this device. */
  readonly isSent: boolean;
}

const HTML = 1;

/** A teacher's comment for a learner, wherever the latest one is. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignCommentTexts {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly drafts = inject(AddonModAssignFeedbackDrafts);
  private readonly grades = inject(AddonModAssignOfflineGrades);

  /** With what was written since the grade was saved. */
  async read(assignId: number, userId: number, plugin: AssignPluginRecord): Promise<AssignComment> {
    const draft = await this.readDraft(assignId, userId, plugin);
    return draft ? { text: draft.text, isSent: false } : this.readSaved(assignId, userId, plugin);
  }

  /** As it was saved last, on the site or on the device. */
  async readSaved(assignId: number, userId: number, plugin: AssignPluginRecord): Promise<AssignComment> {
    const waiting = await this.readWaiting(assignId, userId);
    return waiting
      ? { text: waiting.text, isSent: false }
      : { text: this.assignments.getSubmissionPluginText(plugin), isSent: true };
  }

  /** What the site does not have yet. */
  async readUnsent(
    assignId: number,
    userId: number,
    plugin: AssignPluginRecord,
    siteId?: string,
  ): Promise<EditorText | undefined> {
    return (await this.readDraft(assignId, userId, plugin, siteId)) ?? this.readWaiting(assignId, userId, siteId);
  }

  async keep(assignId: number, userId: number, plugin: AssignPluginRecord, text: string): Promise<void> {
    const draft: EditorText = { text, format: HTML };
    await this.drafts.save(assignId, userId, plugin, draft);
  }

  readDraft(...asked: Parameters<AddonModAssignFeedbackDrafts['read']>): Promise<EditorText | undefined> {
    return this.drafts.read(...asked) as Promise<EditorText | undefined>;
  }

  private async readWaiting(assignId: number, userId: number, siteId?: string): Promise<EditorText | undefined> {
    const stored = await this.grades.getSubmissionGrade(assignId, userId, siteId);
    return stored?.plugindata?.assignfeedbackcomments_editor;
  }
}
