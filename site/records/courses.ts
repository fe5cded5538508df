import type { Group, UnixSeconds, ZeroOne } from '@contract/common';
import type { CompletionStatus } from '@contract/course';
import type { CourseCategory, EnrolmentMethod } from '@contract/courses';

export type Category = Omit<CourseCategory, 'coursecount'>;

export interface Course {
  id: number;
  fullname: string;
  summary: string;
  startdate: UnixSeconds;
  enddate: UnixSeconds;
  visible: ZeroOne;
  /** "topics", "singleactivity", or that of a plug-in. */
  format: string;
  /** Id of the category; 0 for the site home. */
  category: number;
}

export interface Enrolment {
  courseid: number;
  userid: number;
  role: 'teacher' | 'student';
  /** From then on the course is among those of the user; missing: it always was. */
  listed?: UnixSeconds;
}

/** A way into a course for those who are not in it. */
export interface CourseEntrance extends EnrolmentMethod {
  courseid: number;
  /** Empty: without a key. */
  password: string;
  /** How many learners the course takes; 0 for any number. */
  places: number;
  /** Ids of the only users whom it lets in; empty for all. */
  only: readonly number[];
  /** What the user pays, as it is shown; empty for nothing. */
  price: string;
}

export interface Section {
  id: number;
  courseid: number;
  /** Its place in the course. The first one, 0, stands above the others. */
  section: number;
  name: string;
  summary: string;
  visible: ZeroOne;
  /** Closed to learners before. */
  opens: UnixSeconds;
}

export interface Module {
  id: number;
  courseid: number;
  sectionid: number;
  /** Id of the activity itself. */
  instance: number;
  modname: string;
  name: string;
  description: string;
  visible: ZeroOne;
  visibleoncoursepage: ZeroOne;
  tracking: CompletionStatus['tracking'];
  /** Learners should have completed it by then; 0 for any time. */
  due: UnixSeconds;
  /** Id of the module that a learner has to complete first; 0 for none. */
  after: number;
  /** 0: none, 1: separate, 2: visible. */
  groupmode: 0 | 1 | 2;
  timemodified: UnixSeconds;
}

export interface Completion {
  moduleid: number;
  userid: number;
  state: CompletionStatus['state'];
  /** Since when. */
  time: UnixSeconds;
  overrideby?: number;
}

export interface CourseGroup extends Group {
  userids: number[];
}
