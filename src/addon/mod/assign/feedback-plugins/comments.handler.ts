import { inject } from '@angular/core';
import type { AssignmentFeedbackData, EditorText } from '@contract/assignment';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { readWritten } from '@core/services/html-lines';
import type {
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignFeedbackPluginHandler } from '../plugin.records';

/** Its drafts are an `EditorText`. */
export class AddonModAssignFeedbackCommentsHandler implements AssignFeedbackPluginHandler {
  readonly name = 'AddonModAssignFeedbackCommentsHandler';
  readonly type = 'comments';

  private readonly assignments = inject(AddonModAssignProvider);

  /** Site HTML. The text before is returned as it came when nobody changed it. */
  static getTextFromInputData({ assignfeedbackcomments_editor: text }: AssignPluginInputData, before: string): string {
    return readWritten(typeof text === 'string' ? text : '', before);
  }

  isEnabled(): boolean {
    return true;
  }

  getComponent(): CoreComponentLoader {
    return () => import('./comments').then((m) => m.AddonModAssignFeedbackCommentsComponent);
  }

  hasDataChanged(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): boolean {
    const before = this.assignments.getSubmissionPluginText(plugin);
    return AddonModAssignFeedbackCommentsHandler.getTextFromInputData(inputData, before) !== before;
  }

  hasDraftChanged(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    _userId: number,
    draft: EditorText,
  ): boolean {
    return draft.text !== this.assignments.getSubmissionPluginText(plugin);
  }

  prepareFeedbackData(
    _assignId: number,
    _userId: number,
    _plugin: AssignPluginRecord,
    pluginData: AssignmentFeedbackData,
    draft: EditorText,
  ): void {
    pluginData.assignfeedbackcomments_editor = draft;
  }

  findDraft({ assignfeedbackcomments_editor: written }: AssignmentFeedbackData): EditorText | undefined {
    return written;
  }
}
