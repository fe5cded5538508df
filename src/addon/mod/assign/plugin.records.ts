import type { AssignmentFeedbackData } from '@contract/assignment';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreDownloadableFile } from '@core/services/files.records';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import type {
  AssignPluginData,
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
  AssignSubmissionStatusRecord,
} from './assign.records';

type Answer<Value> = Value | Promise<Value>;

/** Serves one type of the parts of which submissions or feedbacks consist. */
interface AssignPluginHandler extends CoreDelegateHandler {
  /** As the site names it. */
  readonly type: string;
  /** What shows the part, or edits it. Without one the app shows its name, text and files. */
  getComponent?(plugin: AssignPluginRecord, edit: boolean): CoreComponentLoader | undefined;
}

/**
 * `submission` and `plugin` hold what waits on the device, where there is something. What a handler leaves out has no
 * changes, no size, no files, and waits without trouble. The form is asked while it is being drawn, too.
 */
export interface AssignSubmissionPluginHandler extends AssignPluginHandler {
  /** Whether a change can be kept on the device. */
  canEditOffline?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
  ): Answer<boolean>;
  hasDataChanged?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): Answer<boolean>;
  /** Bytes that saving the form uploads. */
  getSizeForEdit?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): Answer<number>;
  /** Adds what the user has changed. Files go in as a list: they are uploaded, or kept, with the submission. */
  prepareSubmissionData?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): Answer<void>;
  /** Fails with the reason when the site would not take the part as it is. */
  checkContent?(assign: AssignRecord, submission: AssignSubmissionRecord, plugin: AssignPluginRecord): Answer<void>;
  /** Bytes that a copy of the previous attempt uploads. */
  getSizeForCopy?(assign: AssignRecord, plugin: AssignPluginRecord): Answer<number>;
  /** Adds what the previous attempt holds. */
  copySubmissionData?(assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): Answer<void>;
  getPluginFiles?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    siteId: string,
  ): Answer<CoreDownloadableFile[]>;
  /** Reads what the part shows besides its text and files. */
  prefetch?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    siteId: string,
  ): Answer<unknown>;
}

/**
 * What a teacher has entered in a part is a draft in the form of the grade until that is saved. What it holds is the part's
 * own affair.
 */
export interface AssignFeedbackPluginHandler extends AssignPluginHandler {
  /** Whether the form says something else than `plugin`, which holds what it began with. */
  hasDataChanged?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    userId: number,
  ): Answer<boolean>;
  /** Whether the draft says something else than `plugin`, which holds what was saved. */
  hasDraftChanged?(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    userId: number,
    draft: unknown,
  ): Answer<boolean>;
  /** Adds the draft. */
  prepareFeedbackData?(
    assignId: number,
    userId: number,
    plugin: AssignPluginRecord,
    pluginData: AssignmentFeedbackData,
    draft: unknown,
  ): Answer<void>;
  /** The draft of which `prepareFeedbackData` has made this. */
  findDraft?(pluginData: AssignmentFeedbackData): unknown;
  getPluginFiles?(
    assign: AssignRecord,
    status: AssignSubmissionStatusRecord,
    plugin: AssignPluginRecord,
    siteId: string,
  ): Answer<CoreDownloadableFile[]>;
  prefetch?(
    assign: AssignRecord,
    status: AssignSubmissionStatusRecord,
    plugin: AssignPluginRecord,
    siteId: string,
  ): Answer<unknown>;
}

/** Settings of a part in one assignment, by their names. */
export type AssignPluginConfig = Readonly<Record<string, string>>;
