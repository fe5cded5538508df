import type { SiteFile, UnixSeconds } from '@contract/common';
import type { Hono } from 'hono';
import type { Visitor } from '../course-access';
import type { MayRead } from '../file-access';
import type { SiteHandlers, UserCall } from '../functions/define';
import type { OldNews, SeededSite } from '../notify';
import type { Markup } from '../pages/layout';
import type { Module } from '../records/courses';
import type { GivenGrade } from '../records/grades';
import type { School } from '../seed/courses';
import type { SiteState } from '../state';

/** What learners are graded for in an activity: the activity itself, or one of its outcomes. */
export interface GradedItem {
  /** 0: the grade of the activity, which counts for the course; else an outcome, which is only shown. */
  readonly itemNumber: number;
  readonly name: string;
  /** The highest number of points, or the labels of a scale, the lowest first. */
  readonly max: number | readonly string[];
  /** The learner's grade as it is now; nothing while there is none. */
  gradeOf(userid: number): GivenGrade | undefined;
  /** What a teacher goes on from, where that differs: also before it is released, and for the last attempt alone. */
  givenTo?(userid: number): GivenGrade | undefined;
}

/** What learners have to do in an activity by a date. */
export interface Task {
  readonly time: UnixSeconds;
  readonly isDone: boolean;
  /** Name of the button that leads there. */
  readonly action: string;
}

/** A date that an activity brings into the calendars of those who may open it. */
export interface ActivityDate {
  /** What happens then, such as "open", "close" or "due". */
  readonly type: string;
  /** None while the activity has no such date. */
  readonly time: UnixSeconds;
}

/** What a feature brings to the site. */
export interface SiteFeature {
  /** What is missing here the site does not offer. */
  readonly functions: SiteHandlers;
  /** Who may read the files of an area, such as "mod_page/content". Others are closed, but for those of descriptions. */
  readonly files?: Readonly<Record<string, MayRead>>;
  /** The `contents` of modules, by their type, where these are not the files of the area "content". */
  readonly contents?: Readonly<Record<string, (site: SiteState, module: Module) => SiteFile[]>>;
  /** Addresses that people open in a browser, besides the pages of activities. */
  readonly addPages?: (app: Hono, site: SiteState) => void;
  /** What the web page of an activity shows below its description, by the activity's type. */
  readonly pages?: Readonly<Record<string, (visitor: Visitor, module: Module) => Markup>>;
  /**
   * What an activity is graded for, by the activity's type. The site asks whenever it shows grades, and works out the
   * categories, the totals and the ranks.
   */
  readonly grades?: Readonly<Record<string, (site: SiteState, module: Module) => readonly GradedItem[]>>;
  /**
   * What the overview of a learner shows, by the activity's type. Without one an activity is due when the course wants it
   * complete.
   */
  readonly tasks?: Readonly<Record<string, (call: UserCall, module: Module) => Task | undefined>>;
  /** What people were told of before today. Each thing comes with its time. */
  readonly news?: (site: SeededSite) => readonly (readonly [UnixSeconds, OldNews])[];
  /** What calendars show, by the activity's type. Others have the day on which the course wants them complete. */
  readonly dates?: Readonly<Record<string, (site: SiteState, module: Module) => readonly ActivityDate[]>>;
  /** What is new for the user in an activity besides its description and contents, by the activity's type. */
  readonly changes?: Readonly<Record<string, (visitor: Visitor, module: Module, since: UnixSeconds) => string[]>>;
  seed?(school: School): object;
}

/** A feature with lists of its own among the site's records. */
export interface KeepingFeature<Lists extends object> extends SiteFeature {
  /** The lists of a fresh site. An activity that no course has yet comes with `school.addLesson`. */
  seed(school: School): Lists;
}
