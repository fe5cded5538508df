import type { Activity, Done, PlainText, SiteFile, UnixSeconds } from './common';

export interface Feedback extends Activity {
  timeopen: UnixSeconds;
  timeclose: UnixSeconds;
  page_after_submit: string;
}

export interface FeedbackAccess {
  canviewanalysis: boolean;
  canviewreports: boolean;
  canedititems: boolean;
  cancomplete: boolean;
  cansubmit: boolean;
  isempty: boolean;
  isopen: boolean;
  isanonymous: boolean;
}

export type FeedbackItemType = 'label' | 'pagebreak' | 'textfield' | 'numeric' | 'textarea' | 'multichoice' | 'captcha';

export interface FeedbackItem {
  id: number;
  typ: FeedbackItemType;
  name: string;
  label: string;
  /** HTML for a label, else the JSON text of a `FeedbackPresentation`. */
  presentation: string;
  /** In the HTML of a label they stand as "@@files@@", path and name. */
  itemfiles: SiteFile[];
  itemnumber?: number;
  required: boolean;
  /** The item is asked only when that one has `dependvalue` among its answers, written as they are sent; 0 for none. */
  dependitem: number;
  dependvalue?: string;
  captcha?: { recaptchapublickey: string };
}

export interface FeedbackPresentation {
  /** "r": radio buttons, "c": check boxes, "d": a list. */
  kind?: 'r' | 'c' | 'd';
  /** HTML. */
  choices?: string[];
  maxlength?: number;
  rangefrom?: number;
  rangeto?: number;
}

/** Answers by item id. A choice is its number, from 1; several are a list. */
export type FeedbackAnswers = Record<number, string | number | number[]>;

export interface FeedbackPageResult {
  /** The page to go to: the same one when an answer is missing or out of range. */
  jumpto: number;
  completed: boolean;
  completionpagecontents?: string;
  siteaftersubmit?: string;
  /** The new version of the page that was sent, while the response is not submitted. */
  timemodified?: UnixSeconds;
}

export interface FeedbackAnalysisItem {
  number?: number;
  name: string;
  label: string;
  typ: FeedbackItemType;
  data: string[];
  average?: number;
  /** The choices, as in the form, and how often each was taken. */
  labels: string[];
  chartData: number[];
}

export interface FeedbackAnalysis {
  completedCount: number;
  itemsCount: number;
  warning?: PlainText;
  /** Missing without the right to see them. */
  items?: FeedbackAnalysisItem[];
}

export interface FeedbackAttempt {
  id: number;
  courseid: number;
  timemodified: UnixSeconds;
  number: number;
  /** `id` is the item's. */
  responses: { id: number; printval: string }[];
  /** An anonymous one never says whose it is. */
  userid?: number;
  fullname?: PlainText;
  profileimageurl?: string;
}

export interface FeedbackNonRespondent {
  userid: number;
  fullname: PlainText;
  profileimageurl: string;
  started: boolean;
}

interface GroupPage {
  feedbackid: number;
  groupid: number;
  page: number;
  perpage: number;
}

export interface FeedbackFunctions {
  mod_feedback_get_feedbacks_by_courses: { args: { courseids: number[] }; answer: { feedbacks: Feedback[] } };
  mod_feedback_get_access: { args: { feedbackid: number }; answer: FeedbackAccess };
  /** In the order of the form. */
  mod_feedback_get_items: { args: { feedbackid: number }; answer: { items: FeedbackItem[] } };
  /** Of the response that is not submitted yet. */
  mod_feedback_get_current_values: {
    args: { feedbackid: number };
    answer: {
      values: FeedbackAnswers;
      /** When each page was answered last, by its number. A site without them takes no `known`. */
      versions?: Record<number, UnixSeconds>;
    };
  };
  /** 0: from the start. */
  mod_feedback_get_resume_page: { args: { feedbackid: number }; answer: { goPage: number } };
  /** Items that are not sent keep their value. */
  mod_feedback_submit_page: {
    args: {
      feedbackid: number;
      page: number;
      responses: FeedbackAnswers;
      goPrevious: boolean;
      /** The version of the page; 0 when there was none. */
      known?: UnixSeconds;
    };
    answer: FeedbackPageResult;
  };
  mod_feedback_get_analysis: { args: { feedbackid: number; groupid?: number }; answer: FeedbackAnalysis };
  mod_feedback_get_attempts: {
    args: GroupPage;
    answer: {
      attempts: FeedbackAttempt[];
      totalattempts: number;
      anonattempts: FeedbackAttempt[];
      totalanonattempts: number;
    };
  };
  mod_feedback_get_attempt: { args: { feedbackid: number; attemptid: number }; answer: FeedbackAttempt };
  mod_feedback_get_non_respondents: { args: GroupPage; answer: { users: FeedbackNonRespondent[]; total: number } };
  mod_feedback_log_view: { args: { feedbackid: number; formViewed: boolean }; answer: Done };
}
