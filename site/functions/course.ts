/*
 * Answers what a signed-in user asks about the inside of a course: sections, activities, changes,
 * completion and groups. Handlers first pass enterCourse, openModule or ownOrTaught, and then read
 * the records of the site. Two levels of access run through the code: maySee decides whether
 * something is listed, while mayEnter and mayOpen decide whether its content comes along. Sections
 * and single activities share moduleRecord, and the file list in it also serves the search for
 * changes.
 */
import type { Group, SiteFile, UnixSeconds } from '@contract/common';
import type { CourseModule } from '@contract/course';
import { z } from 'zod';
import {
  enterCourse,
  mayEnter,
  mayOpen,
  maySee,
  openModule,
  restrictionOf,
  roleIn,
  setCompletion,
} from '../course-access';
import { refuse } from '../failure';
import type { SiteFeature } from '../features/feature';
import { fileRecord, moduleContext } from '../files';
import type { CourseGroup, Module, Section } from '../records/courses';
import type { StoredFile } from '../records/files';
import type { SiteState } from '../state';
import { type SiteHandlers, type UserCall, id, text } from './define';

const MAIN_FILE = '/index.html';

export const courseContentFunctions = {
  core_course_get_sections: {
    params: { courseid: id, excludemodules: z.boolean(), excludecontents: z.boolean() },
    answer({ courseid, excludemodules, excludecontents }, call) {
      enterCourse(call, courseid);
      const { sections, modules } = call.site.records;
      const describe = (section: Section) => {
        const { id, section: number, name, summary, visible } = section;
        const own = modules.filter((module) => module.sectionid === id && maySee(call, module));
        // A section that is seen but not open stays in the list with its restriction, but with an
        // empty summary and no modules.
        const isOpen = mayEnter(call, section);
        return {
          id,
          section: number,
          name,
          visible,
          uservisible: isOpen,
          availabilityinfo: restrictionOf(call, section),
          summary: isOpen ? summary : '',
          ...(!excludemodules && {
            modules: isOpen ? own.map((module) => moduleRecord(call, module, !excludecontents)) : [],
          }),
        };
      };
      return {
        sections: sections.filter((other) => other.courseid === courseid && maySee(call, other)).map(describe),
      };
    },
  },

  core_course_get_module: {
    params: { moduleid: id.optional(), instance: id.optional(), modname: text.optional() },
    answer({ moduleid, instance, modname }, call) {
      // A missing or zero moduleid falls back to the pair of instance and modname, and both must
      // match.
      const module = call.site.records.modules.find((other) =>
        moduleid ? other.id === moduleid : other.instance === instance && other.modname === modname,
      );
      // A hidden activity gets the same answer as a missing one, so the caller does not learn that
      // it exists.
      if (!module || !maySee(call, module)) {
        refuse('notfound', 'There is no such activity.');
      }
      enterCourse(call, module.courseid);
      return { ...moduleRecord(call, module, true), course: module.courseid, section: module.sectionid };
    },
  },

  core_course_log_view: {
    params: { courseid: id },
    answer(args, call) {
      enterCourse(call, args.courseid);
      const { site, account } = call;
      // Each call adds a view; repeated ones are not merged.
      site.records.views.push({ function: 'core_course_log_view', userid: account.id, args, time: site.now() });
      return { status: true };
    },
  },

  core_course_get_module_changes: {
    params: { courseid: id, modules: z.array(z.object({ moduleid: id, since: id })) },
    answer({ courseid, modules }, call) {
      enterCourse(call, courseid);
      const changes = modules.map(({ moduleid, since }) => ({ moduleid, names: changesOf(call, moduleid, since) }));
      // Activities without any change are dropped, so an empty list means that nothing is newer.
      return { changes: changes.filter(({ names }) => names.length) };
    },
  },

  core_completion_get_statuses: {
    params: { courseid: id, userid: id.optional() },
    answer({ courseid, userid }, call) {
      enterCourse(call, courseid);
      // Refuses a learner who names somebody else, before any completion is read.
      const who = ownOrTaught(call, courseid, userid);
      const { modules, completions } = call.site.records;
      return {
        statuses: modules
          .filter((module) => module.courseid === courseid && module.tracking && maySee(call, module))
          .map(({ id, tracking }) => {
            // The inner userid is that of the completion and hides the parameter, which is why the
            // comparison uses who.
            const known = completions.find(({ moduleid, userid }) => moduleid === id && userid === who);
            // Without a record the activity counts as state 0.
            return { cmid: id, tracking, state: known?.state ?? 0, overrideby: known?.overrideby };
          }),
      };
    },
  },

  core_completion_update_activity_completion_status_manually: {
    params: { cmid: id, completed: z.union([z.literal(0), z.literal(1)]) },
    answer({ cmid, completed }, call) {
      const module = openModule(call, cmid);
      // Only tracking 1 lets users set the state themselves; any other value, 0 included, is
      // refused.
      if (module.tracking !== 1) {
        refuse('invalidvalue', 'The site decides when this activity is complete.');
      }
      setCompletion(call, module, completed);
      return { status: true };
    },
  },

  core_group_get_mode: {
    params: { moduleid: id },
    answer: ({ moduleid }, call) => ({ groupmode: openModule(call, moduleid).groupmode }),
  },

  core_group_get_allowed_groups: {
    params: { moduleid: id, userid: id.optional() },
    answer({ moduleid, userid }, call) {
      const { courseid, groupmode } = openModule(call, moduleid);
      const who = ownOrTaught(call, courseid, userid);
      // In group mode 2 learners get all groups of the course; in other modes only those that the
      // asked user belongs to.
      const seesAll = groupmode === 2 || roleIn(call, courseid) === 'teacher';
      return { groups: groupsOf(call, [courseid], (group) => seesAll || group.userids.includes(who)) };
    },
  },

  core_group_get_user_groups: {
    params: { courseids: z.array(id), userid: id.optional() },
    answer({ courseids, userid }, call) {
      const who = userid ?? call.account.id;
      // Called only for its refusal, once per course: a caller who teaches course 1 but not course
      // 2 cannot ask about a learner in both. An empty list checks nothing and yields no groups.
      courseids.forEach((courseid) => ownOrTaught(call, courseid, userid));
      return { groups: groupsOf(call, courseids, (group) => group.userids.includes(who)) };
    },
  },
} satisfies SiteHandlers;

/** The user who is asked about. Learners may ask about themselves only. */
function ownOrTaught(call: UserCall, courseid: number, userid = call.account.id): number {
  // An omitted userid has become the caller's own by now, so the role is looked up only when the
  // question is about somebody else.
  if (userid !== call.account.id && roleIn(call, courseid) !== 'teacher') {
    refuse('nopermission', 'Only teachers may see that of others.');
  }
  return userid;
}

function moduleRecord(call: UserCall, module: Module, withContents: boolean): CourseModule {
  const { site } = call;
  const { id, name, instance, modname, description, visible, visibleoncoursepage } = module;
  // A closed activity is still described, with its restriction, but the contents field is left out
  // altogether rather than sent empty.
  const isOpen = mayOpen(call, module);
  return {
    id,
    name,
    instance,
    modname,
    description,
    visible,
    visibleoncoursepage,
    ...(modname !== 'label' && { url: `${site.address}/mod/${modname}/view.php?id=${id}` }),
    uservisible: isOpen,
    availabilityinfo: restrictionOf(call, module),
    ...(withContents && isOpen && { contents: contentsOf(site, module) }),
  };
}

/** The main file first. */
function contentsOf(site: SiteState, module: Module): SiteFile[] {
  // The first feature that provides contents for this modname takes over, and the stored files are
  // then not looked at.
  const ofType = site.features.find(({ contents }) => contents?.[module.modname])?.contents;
  if (ofType) {
    return ofType[module.modname](site, module);
  }
  // Compares the full path, so /index.html gives 1 and /sub/index.html gives 0. A number is needed
  // because the sort below subtracts.
  const isMain = ({ filename, filepath }: StoredFile) => Number(filepath + filename === MAIN_FILE);
  // The filter makes a new array, so sorting leaves the records as they are. The sort is stable:
  // files other than the main one keep their stored order.
  return site.records.files
    .filter(({ contextid, area }) => contextid === moduleContext(module.id) && area === 'content')
    .sort((one, other) => isMain(other) - isMain(one))
    .map((file) => fileRecord(site, file));
}

function changesOf(call: UserCall, moduleid: number, since: UnixSeconds): string[] {
  const module = call.site.records.modules.find(({ id }) => id === moduleid);
  // An id that no longer exists reports no changes and does not fail the request for the other
  // activities.
  if (!module) {
    return [];
  }
  // Strictly newer: with since 100, a change at 100 is not reported and one at 101 is.
  const isNewer = ({ timemodified }: { timemodified: UnixSeconds }) => timemodified > since;
  const introFiles = call.site.records.files.filter(
    ({ contextid, area }) => contextid === moduleContext(moduleid) && area === 'intro',
  );
  // A feature without a check for this modname adds nothing.
  const findOthers = ({ changes }: SiteFeature) => changes?.[module.modname]?.(call, module, since) ?? [];
  return [
    ...(isNewer(module) ? ['configuration'] : []),
    ...(introFiles.some(isNewer) ? ['introfiles'] : []),
    ...(contentsOf(call.site, module).some(isNewer) ? ['contentfiles'] : []),
    ...(mayOpen(call, module) ? call.site.features.flatMap(findOthers) : []),
  ];
}

/**
 * Picks the three public fields, so the userids of a group do not leave the site.
 */
function groupsOf({ site }: UserCall, courseids: readonly number[], chosen: (group: CourseGroup) => boolean): Group[] {
  return site.records.groups
    .filter((group) => courseids.includes(group.courseid) && chosen(group))
    .map(({ id, name, courseid }) => ({ id, name, courseid }));
}
