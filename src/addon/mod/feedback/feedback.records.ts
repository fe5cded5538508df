import type { WritableSignal } from '@angular/core';
import type { PlainText, UnixSeconds } from '@contract/common';
import type {
  Feedback,
  FeedbackAccess,
  FeedbackAnalysis,
  FeedbackAnalysisItem,
  FeedbackAnswers,
  FeedbackAttempt,
  FeedbackItem,
  FeedbackNonRespondent,
  FeedbackPageResult,
} from '@contract/feedback';
import type { SiteAnswer } from '@contract/functions';
import type { CoreChartType } from '@core/components/chart/drawn-chart';

export type AddonModFeedbackRecord = Feedback;
export type AddonModFeedbackAccessInfo = FeedbackAccess;
export type AddonModFeedbackAnalysis = FeedbackAnalysis;
export type AddonModFeedbackAttempt = FeedbackAttempt;
export type AddonModFeedbackNonRespondent = FeedbackNonRespondent;
export type AddonModFeedbackPageResponses = FeedbackAnswers;
export type AddonModFeedbackResponsesAnalysis = SiteAnswer<'mod_feedback_get_attempts'>;

export interface AddonModFeedbackProcessPageResult extends FeedbackPageResult {
  /** The page waits on the device. */
  readonly offline?: boolean;
}

export type AddonModFeedbackTemplate =
  | 'label'
  | 'textfield'
  | 'numeric'
  | 'textarea'
  | 'multichoice-r'
  | 'multichoice-c'
  | 'multichoice-d'
  | 'captcha';

export interface AddonModFeedbackItemChoice {
  /** Its number, from 1. */
  readonly value: string;
  /** HTML. */
  readonly label: string;
  /** The answer to it where several can be taken. */
  readonly checked: WritableSignal<boolean>;
}

/** An item with its answer, as a form shows it. */
export interface AddonModFeedbackItem extends FeedbackItem {
  /** Missing for page breaks. */
  readonly template?: AddonModFeedbackTemplate;
  readonly value: WritableSignal<string>;
  readonly choices: readonly AddonModFeedbackItemChoice[];
  readonly maxlength?: number;
  readonly rangefrom?: number;
  readonly rangeto?: number;
  /** Whether an answer is missing, or out of range. Both are told when the user wants to go on. */
  readonly isEmpty: WritableSignal<boolean>;
  readonly hasError: WritableSignal<boolean>;
}

export interface AddonModFeedbackStoredPage {
  readonly feedbackid: number;
  readonly page: number;
  readonly courseid: number;
  /** Of the feedback. */
  readonly name: PlainText;
  readonly responses: AddonModFeedbackPageResponses;
  /** The user went back from it, so it may hold what would keep them there on the way forward. */
  readonly goprevious: boolean;
  /** The form is handed in with it. */
  readonly completed: boolean;
  /** The answers as HTML. */
  readonly text: string;
  /** The version of the page that the user had seen; 0 for none. Null where the site does not tell. */
  readonly known: UnixSeconds | null;
}

/** How far the user is in a form, with what is on this device laid over what the site has. */
export interface AddonModFeedbackProgress {
  readonly items: readonly FeedbackItem[];
  readonly answers: AddonModFeedbackPageResponses;
  /** At which to go on. */
  readonly page: number;
  /** The form was handed in, and waits on the device. */
  readonly completed: boolean;
  /** It waits until the user has decided about a page that was not accepted. */
  readonly isUndecided: boolean;
  /** Pages that were answered elsewhere, too. Their user chooses one version first, and `answers` holds the newer one. */
  readonly replaced: readonly number[];
}

/** A question with what was answered to it. */
export interface AddonModFeedbackAnalysisItem extends Pick<
  FeedbackAnalysisItem,
  'number' | 'name' | 'label' | 'data' | 'average' | 'chartData'
> {
  readonly template: 'numeric' | 'list' | 'chart';
  readonly chartType: CoreChartType;
  readonly labels: readonly PlainText[];
}

/** Data of `FORM_SUBMITTED`. */
export interface AddonModFeedbackFormSubmittedData {
  readonly feedbackId: number;
  readonly tab: AddonModFeedbackTab;
}

export type AddonModFeedbackTab = 'overview' | 'analysis';
