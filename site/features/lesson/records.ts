import type { UnixSeconds } from '@contract/common';
import type { Lesson, LessonAnswer, LessonPageType } from '@contract/lesson';

export type LessonSettings = Omit<
  Lesson,
  'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles' | 'mediaFile'
> & {
  /** Empty: none is asked for. */
  password: string;
  /** Answers to each question. 0: as many as one likes. */
  maxattempts: number;
  /** Who answers fewer questions is graded as if the others were wrong. */
  minquestions: number;
  /** Seconds that one should take at least. */
  mintime: number;
  /** Nothing that is done here is graded. */
  practice: boolean;
  /** Each answer has points of its own; else a question is right or wrong. */
  customscoring: boolean;
  /** Whether learners see their score meanwhile. */
  ongoing: boolean;
  allowoffline: boolean;
  /** Module id of the activity to which the end leads; 0 for none. */
  next: number;
};

export interface StoredPage {
  id: number;
  title: string;
  contents: string;
  type: LessonPageType;
  /** Several answers may be chosen. */
  multi: boolean;
  isInMenu: boolean;
  answers: StoredWay[];
}

/** Of several pages chance draws one for each retake. */
export interface StoredWay extends Omit<LessonAnswer, 'jumpto'> {
  jumpto: number | readonly number[];
}

export interface StoredLesson {
  /** Of the activity. */
  id: number;
  settings: LessonSettings;
  pages: StoredPage[];
}

/** An answer to one page. */
export interface StoredStep {
  pageid: number;
  /** By field name. */
  data: Readonly<Record<string, string>>;
  /** Of the answer that it fits; 0 for none. */
  answerid: number;
  /** Nothing until a teacher has read an essay. */
  score?: number;
  /** Where the learner went. */
  next: number;
  time: UnixSeconds;
}

export interface StoredRetake {
  /** Of the lesson. */
  instance: number;
  userid: number;
  /** Its number, from 1. */
  retake: number;
  timestart: UnixSeconds;
  /** 0 until it is finished. */
  timeend: UnixSeconds;
  /** Another one has begun in its place. */
  isLeft: boolean;
  /** The page that was shown last. */
  lastpage: number;
  /** Pages that the learner has seen, or may go to now. */
  seen: number[];
  ways: number[];
  steps: StoredStep[];
}
