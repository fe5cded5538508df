import type { FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import type { UnixSeconds } from '@contract/common';

export interface StoredFeedback {
  /** Of the activity. */
  instance: number;
  timeopen: UnixSeconds;
  timeclose: UnixSeconds;
  page_after_submit: string;
  /** Where those go on who have submitted. */
  siteaftersubmit?: string;
  isanonymous: boolean;
  /** Whether somebody may answer again. */
  isRepeated: boolean;
  /** Whether those who have answered see what came out. */
  isPublished: boolean;
  items: FeedbackItem[];
}

/** What somebody has answered so far. */
export interface BegunResponse {
  feedbackid: number;
  userid: number;
  /** At which they go on. */
  page: number;
  answers: FeedbackAnswers;
  /** When each page was answered last. */
  versions: Record<number, UnixSeconds>;
}

export interface FeedbackResponse {
  id: number;
  feedbackid: number;
  /** Counts from 1 in each feedback. */
  number: number;
  time: UnixSeconds;
  answers: FeedbackAnswers;
  /** Nobody for an anonymous one. */
  userid?: number;
  /** The groups in which whoever answered was. */
  groupids: number[];
}

export interface FeedbackRecords {
  feedbacks: StoredFeedback[];
  begunResponses: BegunResponse[];
  feedbackResponses: FeedbackResponse[];
  /** Who has submitted, in the order of their ids: that leads to no anonymous response. */
  feedbackRespondents: { feedbackid: number; userid: number }[];
}
