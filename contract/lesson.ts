import type { Activity, Done, Person, SiteFile, UnixSeconds } from './common';

export interface Lesson extends Activity {
  slideshow: boolean;
  width: number;
  height: number;
  progressbar: boolean;
  /** Seconds. */
  timelimit: number;
  retake: boolean;
  displayMenu: boolean;
  mediaFile?: SiteFile;
}

export interface LessonMessage {
  message: string;
}

export interface LessonAccess {
  preventMessages: LessonMessage[];
  askPassword: boolean;
  canManage: boolean;
  canViewReports: boolean;
  leftDuringTimed: boolean;
  lastpageseen: number;
  firstpageid: number;
  /** Number of the current one. */
  retake: number;
}

export interface LessonRetakeStart {
  retake: number;
  pageid: number;
  starttime: UnixSeconds;
  endTime: UnixSeconds;
  messages: LessonMessage[];
}

export interface LessonMenuPage {
  id: number;
  title: string;
  display: boolean;
  displayinmenublock: boolean;
}

export type LessonPageType =
  | 'content'
  | 'shortanswer'
  | 'numerical'
  | 'essay'
  | 'multichoice'
  | 'truefalse'
  | 'matching';

export interface LessonPage {
  /** -1 is the end of the lesson. */
  id: number;
  contents: string;
  qtype: LessonPageType;
}

export interface LessonPageView {
  /** The page with its form. */
  pagecontent: string;
  page: LessonPage;
  ongoingscore?: string;
  progress: number;
  messages: LessonMessage[];
}

export interface LessonButton {
  /** Translation key. */
  label: string;
  pageId: number;
}

/** The next page, or feedback with the ways on. */
export interface LessonPageResult {
  newpageid?: number;
  feedback?: string;
  ongoingscore?: string;
  reviewmode?: boolean;
  buttons?: LessonButton[];
}

/** The end of a retake: HTML texts and values by name, such as "gradelesson". "reviewlesson" says where a review starts. */
export type LessonEnd = Record<string, { message?: string; value?: unknown; pageid?: number }>;

export interface LessonStudent extends Person {
  bestgrade: number;
  /** `try` is the number of the retake. */
  attempts: { try: number; grade?: number; timestart: UnixSeconds; timeend: UnixSeconds }[];
}

/** Times are seconds. */
export interface LessonReport {
  lessonscored: boolean;
  numofattempts: number;
  avescore?: number;
  highscore?: number;
  lowscore?: number;
  avetime?: number;
  hightime?: number;
  lowtime?: number;
  students: LessonStudent[];
}

/** HTML, or what a control of the page showed. For a content page: HTML with one button. */
export type LessonAnswerCell =
  | string
  | { isCheckbox: true; name: string; checked: boolean; content: string; highlight: boolean }
  | { isText: true; value: string }
  | { isSelect: true; content: string; value: string };

export interface LessonAnswerPage {
  qtype: string;
  title: string;
  contents: string;
  grayout: boolean;
  isContent: boolean;
  isQuestion: boolean;
  /** Each answer with the response to it. */
  answerdata?: { answers: [LessonAnswerCell, string][]; response: string; score: string };
}

export interface LessonRetake {
  userstats: {
    grade: number;
    gradeinfo?: { earned: number; total: number };
    /** Seconds. */
    timetaken: number;
    completed: UnixSeconds;
  };
  answerpages: LessonAnswerPage[];
}

/**
 * One way to answer a page. What was typed or chosen finds the first one that it fits, and that says where the learner goes.
 * An answer is right when its score is above 0. What fits none is wrong, and the learner stays.
 *
 * - "content": the buttons.
 * - "shortanswer": texts, whatever their case; "*" stands for any characters.
 * - "numerical": a number, or the lowest and the highest one with a colon between them.
 * - "multichoice" with several answers: all right ones and no other, else the first wrong one that was chosen.
 * - "matching": the first one when all is matched, else the second. The others are the rows, each with its partner as
 *   `response`.
 * - "essay": a single one. A teacher gives the points.
 */
export interface LessonAnswer {
  id: number;
  answer: string;
  response: string;
  score: number;
  /** A page id, 0 for the same page, or -1 for the end. */
  jumpto: number;
}

export interface LessonOfflinePage {
  page: LessonPage;
  pagecontent: string;
  /** Where the learner goes who has no answers left. */
  nextpageid: number;
  answers: LessonAnswer[];
}

/** Holds the right answers. */
export interface LessonOfflineData {
  /** Answers per question. */
  maxattempts: number;
  minquestions: number;
  customscoring: boolean;
  /** Whether the score shows meanwhile. */
  ongoing: boolean;
  pages: LessonOfflinePage[];
  /** Ids, of the current retake. */
  seenpages: number[];
}

/** For what was done offline. It counts for the retake that it names, whatever way through the lesson led there. */
interface StoredRetake {
  retake?: number;
  timemodified?: UnixSeconds;
}

export interface LessonFunctions {
  mod_lesson_get_lessons_by_courses: { args: { courseids: number[] }; answer: { lessons: Lesson[] } };
  mod_lesson_get_access: { args: { lessonid: number }; answer: LessonAccess };
  mod_lesson_check_password: { args: { lessonid: number; password: string }; answer: Done };
  mod_lesson_start_retake: {
    args: { lessonid: number; password?: string; pageid?: number; review: boolean };
    answer: LessonRetakeStart;
  };
  mod_lesson_get_menu_pages: {
    args: { lessonid: number; password?: string };
    answer: { lessonPages: LessonMenuPage[] };
  };
  mod_lesson_get_page: {
    args: { lessonid: number; pageid: number; password?: string; review: boolean };
    answer: LessonPageView;
  };
  mod_lesson_submit_page: {
    args: StoredRetake & {
      lessonid: number;
      pageid: number;
      /** Values by field name. */
      data: Record<string, string>;
      password?: string;
      review: boolean;
    };
    answer: LessonPageResult;
  };
  mod_lesson_finish_retake: {
    args: StoredRetake & { lessonid: number; outoftime: boolean; password?: string };
    answer: LessonEnd;
  };
  /** Without the right to see all it holds the user's own record only. */
  mod_lesson_get_report: { args: { lessonid: number; groupid: number }; answer: LessonReport };
  mod_lesson_get_retake: { args: { lessonid: number; userid: number; retake: number }; answer: LessonRetake };
  mod_lesson_get_offline_data: { args: { lessonid: number; password?: string }; answer: LessonOfflineData };
  mod_lesson_log_view: { args: { lessonid: number }; answer: Done };
}
