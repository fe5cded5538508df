import type { Visitor } from '../course-access';
import type { MayRead } from '../file-access';
import type { SiteHandlers } from '../functions/define';
import type { Markup } from '../pages/layout';
import type { Module } from '../records/courses';
import type { School } from '../seed/courses';

/** What a feature brings to the site. */
export interface SiteFeature {
  /** What is missing here the site does not offer. */
  readonly functions: SiteHandlers;
  /** Who may read the files of an area, such as "mod_page/content". Other areas are closed. */
  readonly files?: Readonly<Record<string, MayRead>>;
  /** What the web page of an activity shows below its description, by the activity's type. */
  readonly pages?: Readonly<Record<string, (visitor: Visitor, module: Module) => Markup>>;
  seed?(school: School): object;
}

/** A feature with lists of its own among the site's records. */
export interface KeepingFeature<Lists extends object> extends SiteFeature {
  /** The lists of a fresh site. An activity that no course has yet comes with `school.addLesson`. */
  seed(school: School): Lists;
}
