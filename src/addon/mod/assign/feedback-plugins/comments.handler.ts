import { inject } from '@angular/core';
import type { AssignmentFeedbackData } from '@contract/assignment';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type {
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import type { AssignFeedbackPluginHandler } from '../plugin.records';
import { AddonModAssignCommentTexts } from './comment-texts.service';

export class AddonModAssignFeedbackCommentsHandler implements AssignFeedbackPluginHandler {
  readonly name = 'AddonModAssignFeedbackCommentsHandler';
  readonly type = 'comments';

  private readonly texts = inject(AddonModAssignCommentTexts);

  /** Site HTML. */
  static getTextFromInputData({ assignfeedbackcomments_editor: text }: AssignPluginInputData): string {
    return typeof text === 'string' ? text : '';
  }

  isEnabled(): boolean {
    return true;
  }

  getComponent(): CoreComponentLoader {
    return () => import('./comments').then((m) => m.AddonModAssignFeedbackCommentsComponent);
  }

  async hasDataChanged(
    assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    userId: number,
  ): Promise<boolean> {
    const { text } = await this.texts.read(assign.id, userId, plugin);
    return AddonModAssignFeedbackCommentsHandler.getTextFromInputData(inputData) !== text;
  }

  async hasDraftChanged(
    assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    userId: number,
  ): Promise<boolean> {
    const draft = await this.texts.readDraft(assign.id, userId, plugin);
    return draft !== undefined && draft.text !== (await this.texts.readSaved(assign.id, userId, plugin)).text;
  }

  async prepareFeedbackData(
    assignId: number,
    userId: number,
    plugin: AssignPluginRecord,
    pluginData: AssignmentFeedbackData,
    siteId?: string,
  ): Promise<void> {
    const unsent = await this.texts.readUnsent(assignId, userId, plugin, siteId);
    if (unsent) {
      pluginData.assignfeedbackcomments_editor = unsent;
    }
  }
}
