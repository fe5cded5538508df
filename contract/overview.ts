import type { UnixSeconds } from './common';

/** Something that the user has to do by a date. */
export interface ActionEvent {
  id: number;
  name: string;
  url: string;
  timesort: UnixSeconds;
  modulename: string;
  course: { id: number; fullnamedisplay: string };
  action?: { name: string; url: string; actionable: boolean; showitemcount: boolean; itemcount: number };
}

export interface CourseActionEvents {
  courseid: number;
  events: ActionEvent[];
  canLoadMore: boolean;
}

/** `after` is the id of the last event that the app holds. */
export interface OverviewFunctions {
  core_overview_get_events: {
    args: { after?: number; limit: number };
    answer: { events: ActionEvent[]; canLoadMore: boolean };
  };
  /** `after` goes with a single course. */
  core_overview_get_course_events: {
    args: { courseids: number[]; after?: number; limit: number };
    answer: { courses: CourseActionEvents[] };
  };
}
