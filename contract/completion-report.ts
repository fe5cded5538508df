/*
 * Types the call that reads a user's completion report for a course and the call that marks a
 * course complete. The second takes no `userid`, so it cannot name another user.
 */
import type { Done, UnixSeconds } from './common';

export interface CompletionCriterion {
  title: string;
  details: { criteria: string; requirement: string; status: string };
  status: string;
  timecompleted: UnixSeconds;
}

export interface CompletionReport {
  state: 'notyetstarted' | 'inprogress' | 'pending' | 'completed';
  /** 1: all criteria, 2: any. */
  aggregation: 1 | 2;
  completions: CompletionCriterion[];
  canselfcomplete: boolean;
}

export interface CompletionReportFunctions {
  core_completion_get_report: { args: { courseid: number; userid: number }; answer: CompletionReport };
  core_completion_mark_course_complete: { args: { courseid: number }; answer: Done };
}
