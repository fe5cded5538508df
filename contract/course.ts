import type { Done, Group, PlainText, SiteFile, UnixSeconds, ZeroOne } from './common';

export interface CourseModule {
  /** The course-module id, not that of the activity. */
  id: number;
  name: PlainText;
  /** Id of the activity itself. */
  instance: number;
  /** Type of the activity, such as "forum". */
  modname: string;
  url?: string;
  description?: string;
  visible: ZeroOne;
  uservisible?: boolean;
  /** 0: the activity can be opened, but has no row on the course page. */
  visibleoncoursepage?: ZeroOne;
  /** Why the user may not enter yet. */
  availabilityinfo?: string;
  /** The first one is the main file; that of a URL activity has the outside address. */
  contents?: SiteFile[];
}

export interface CourseSection {
  id: number;
  /** Its place in the course, as the site's addresses name it. */
  section: number;
  name: string;
  summary: string;
  visible: ZeroOne;
  uservisible?: boolean;
  availabilityinfo?: string;
  modules?: CourseModule[];
}

export interface CompletionStatus {
  /** The course-module id. */
  cmid: number;
  /** 0: none, 1: the user ticks it, 2: the site decides. */
  tracking: 0 | 1 | 2;
  /** 0: not complete, 1: complete, 2: passed, 3: failed. */
  state: 0 | 1 | 2 | 3;
  /** Id of the user who set the state by hand. */
  overrideby?: number;
}

export interface ModuleChanges {
  moduleid: number;
  /** What changed, such as "configuration" or "contentfiles". */
  names: string[];
}

export interface CourseContentFunctions {
  core_course_get_sections: {
    args: { courseid: number; excludemodules: boolean; excludecontents: boolean };
    answer: { sections: CourseSection[] };
  };
  /** By `moduleid`, or by `instance` and `modname`. `section` is the id of the module's section. */
  core_course_get_module: {
    args: { moduleid?: number; instance?: number; modname?: string };
    answer: CourseModule & { course: number; section: number };
  };
  core_course_log_view: { args: { courseid: number }; answer: Done };
  core_course_get_module_changes: {
    args: { courseid: number; modules: { moduleid: number; since: UnixSeconds }[] };
    answer: { changes: ModuleChanges[] };
  };
  core_completion_get_statuses: {
    args: { courseid: number; userid?: number };
    answer: { statuses: CompletionStatus[] };
  };
  core_completion_update_activity_completion_status_manually: {
    args: { cmid: number; completed: ZeroOne };
    answer: { status: boolean };
  };
  /** 0: none, 1: separate, 2: visible. */
  core_group_get_mode: { args: { moduleid: number }; answer: { groupmode: 0 | 1 | 2 } };
  core_group_get_allowed_groups: { args: { moduleid: number; userid?: number }; answer: { groups: Group[] } };
  core_group_get_user_groups: { args: { courseids: number[]; userid?: number }; answer: { groups: Group[] } };
}
