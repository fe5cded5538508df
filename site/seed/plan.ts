import type { CourseEntrance, Module } from '../records/courses';
import type { Motif } from './pictures';

export interface LessonPlan extends Partial<
  Pick<Module, 'visible' | 'visibleoncoursepage' | 'tracking' | 'groupmode'>
> {
  type: string;
  name: string;
  /** Markup. "@@files@@/" stands before the name of one of `files`, "@@site@@" for the site's address. */
  about?: string;
  files?: readonly { filename: string; mimetype: string; content: string | Uint8Array<ArrayBuffer> }[];
  /** What the activity consists of, by path. */
  contents?: Readonly<Record<string, string | Uint8Array<ArrayBuffer>>>;
  /** Markup of a page; it may show "picture.svg". */
  text?: string;
  picture?: Motif;
  /** To be completed within so many days from today. */
  due?: number;
  /** Name of the lesson of this course that comes first. */
  after?: string;
}

export interface TopicPlan {
  name: string;
  about?: string;
  hidden?: boolean;
  /** Closed to learners until so many weeks from today. */
  opens?: number;
  lessons: LessonPlan[];
}

export interface CoursePlan {
  fullname: string;
  summary: string;
  category: string;
  cover: [Motif, sky: string];
  format?: 'singleactivity' | 'workbench';
  /** Weeks from today. */
  from: number;
  /** Missing: without an end. */
  to?: number;
  teacher: number;
  learners: number[];
  groups?: Readonly<Record<string, number[]>>;
  hidden?: boolean;
  /** How others come in; not at all without one. */
  ways?: readonly WayPlan[];
  topics: TopicPlan[];
}

export type WayPlan = Pick<CourseEntrance, 'type' | 'name'> & Partial<CourseEntrance>;
