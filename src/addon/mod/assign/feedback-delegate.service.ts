import { Injectable } from '@angular/core';
import type { AssignmentFeedbackData } from '@contract/assignment';
import type { CoreDownloadableFile } from '@core/services/files.records';
import type { AssignPluginRecord } from './assign.records';
import { AssignPluginDelegate, listSiteFiles } from './plugin-delegate';
import type { AssignFeedbackPluginHandler } from './plugin.records';

type Asked<Operation extends keyof AssignFeedbackPluginHandler> = Parameters<
  Extract<AssignFeedbackPluginHandler[Operation], (...args: never[]) => unknown>
>;
/** The types of the parts of which feedbacks consist. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDelegate extends AssignPluginDelegate<AssignFeedbackPluginHandler> {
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

  /** The draft of which the part's `prepareFeedbackData` has made this. Ask it once `whenLoaded` has resolved. */
  findPluginDraft({ type }: AssignPluginRecord, pluginData: AssignmentFeedbackData): unknown {
    return this.findEnabled(type)?.findDraft?.(pluginData);
  }

  async getPluginFiles(...asked: Asked<'getPluginFiles'>): Promise<CoreDownloadableFile[]> {
    return (await this.findHandler(asked[2]))?.getPluginFiles?.(...asked) ?? listSiteFiles(asked[2]);
  }

  async prefetch(...asked: Asked<'prefetch'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.prefetch?.(...asked);
  }
}
