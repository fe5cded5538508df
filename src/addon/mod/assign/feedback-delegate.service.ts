import { Injectable, inject } from '@angular/core';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModAssignFeedbackDrafts } from './feedback-drafts.service';
import { AssignPluginDelegate } from './plugin-delegate';
import type { AssignFeedbackPluginHandler } from './plugin.records';

type Asked<Operation extends keyof AssignFeedbackPluginHandler> = Parameters<
  Extract<AssignFeedbackPluginHandler[Operation], (...args: never[]) => unknown>
>;
type Draft = Parameters<AddonModAssignFeedbackDrafts['read']>;

/** The types of the parts of which feedbacks consist. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDelegate extends AssignPluginDelegate<AssignFeedbackPluginHandler> {
  private readonly drafts = inject(AddonModAssignFeedbackDrafts);

  constructor() {
    super('AddonModAssignFeedbackDelegate');
  }

  async hasPluginDataChanged(...asked: Asked<'hasDataChanged'>): Promise<boolean> {
    return (await this.findHandler(asked[2]))?.hasDataChanged?.(...asked) ?? false;
  }

  async hasPluginDraftChanged(...asked: Asked<'hasDraftChanged'>): Promise<boolean> {
    return (await this.findHandler(asked[2]))?.hasDraftChanged?.(...asked) ?? false;
  }

  async prepareFeedbackPluginData(...asked: Asked<'prepareFeedbackData'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.prepareFeedbackData?.(...asked);
  }

  /** Keeps what was entered for the user until the grade is saved. What it holds is the part's own affair. */
  saveFeedbackDraft(...draft: Parameters<AddonModAssignFeedbackDrafts['save']>): Promise<void> {
    return this.drafts.save(...draft);
  }

  getPluginDraftData(...draft: Draft): Promise<unknown> {
    return this.drafts.read(...draft);
  }

  /** The grade was saved, or what was entered is not wanted any more. */
  discardPluginFeedbackDraft(...draft: Draft): Promise<void> {
    return this.drafts.discard(...draft);
  }

  async getPluginFiles(...asked: Asked<'getPluginFiles'>): Promise<CoreDownloadableFile[]> {
    return (await this.findHandler(asked[2]))?.getPluginFiles?.(...asked) ?? this.findFiles(asked[2]);
  }

  async prefetch(...asked: Asked<'prefetch'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.prefetch?.(...asked);
  }
}
