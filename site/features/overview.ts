/*
 * Lists what learners still have to do, across their courses or course by course, oldest due time
 * first. Both calls end in pageOf, which gathers visible modules of the courses attended as a
 * student, asks findTask for the task of each, and cuts out one page. A feature can supply its own
 * task for a kind of module; otherwise the module's due day and the completions decide.
 */
import type { ActionEvent } from '@contract/overview';
import { z } from 'zod';
import { mayOpen, maySee, mayVisit, roleIn } from '../course-access';
import { escapeHtml } from '../escape-html';
import { type UserCall, id } from '../functions/define';
import type { Module } from '../records/courses';
import type { SiteFeature, Task } from './feature';

const DAY = 24 * 60 * 60;
/** What is overdue for longer does not show any more. */
const LOOKING_BACK = 14 * DAY;

const paging = { after: id.optional(), limit: z.int().positive() };

export const overviewFeature: SiteFeature = {
  functions: {
    core_overview_get_events: {
      params: paging,
      answer(args, call) {
        const own = call.site.records.enrolments.filter(({ userid }) => userid === call.account.id);
        const courseids = own.map(({ courseid }) => courseid);
        return pageOf(call, courseids, args);
      },
    },

    core_overview_get_course_events: {
      params: { courseids: z.array(id), ...paging },
      // Each course is paged by itself, with the same after and limit, and comes back in the order
      // asked, even when it has no events.
      answer: ({ courseids, ...args }, call) => ({
        courses: courseids.map((courseid) => ({ courseid, ...pageOf(call, [courseid], args) })),
      }),
    },
  },
};

interface Due extends Task {
  readonly module: Module;
}

/** What was done since the last page still has its place in the order, so that nothing is left out after it. */
function pageOf(
  call: UserCall,
  courseids: readonly number[],
  { after = 0, limit }: { after?: number; limit: number },
): { events: ActionEvent[]; canLoadMore: boolean } {
  const { courses, modules } = call.site.records;
  const attended = courses
    .filter((course) => courseids.includes(course.id) && roleIn(call, course.id) === 'student')
    .filter((course) => mayVisit(call, course));
  // The module id settles equal times, so that the order stays the same from one page to the next.
  const all = modules
    .filter(({ courseid }) => attended.some(({ id }) => id === courseid))
    .filter((module) => maySee(call, module))
    .flatMap((module) => findTask(call, module) ?? [])
    .sort((one, other) => one.time - other.time || one.module.id - other.module.id);
  // An after that is not found gives -1 + 1 = 0, which starts at the beginning. That also covers
  // the default 0.
  const rest = all.slice(all.findIndex(({ module }) => module.id === after) + 1);
  // Done tasks go only after the cut. If the order is 4, 7, 9 and task 7 was done since the last
  // page, after = 7 still leads on to 9.
  const open = rest.filter(({ time, isDone }) => !isDone && time > call.site.now() - LOOKING_BACK);
  return { events: open.slice(0, limit).map((due) => describe(call, due)), canLoadMore: open.length > limit };
}

function findTask(call: UserCall, module: Module): Due | undefined {
  // The first feature with a finder for this kind of module wins. If it finds nothing, the due day
  // is tried next.
  const [findOwn] = call.site.features.flatMap(({ tasks }) => tasks?.[module.modname] ?? []);
  const task = findOwn?.(call, module) ?? completionTask(call, module);
  return task && { ...task, module };
}

/** Any activity can have a day until which learners complete it. */
function completionTask({ site, account }: UserCall, { id: moduleid, due }: Module): Task | undefined {
  const isDone = site.records.completions.some(
    (completion) => completion.moduleid === moduleid && completion.userid === account.id && completion.state > 0,
  );
  // A module without a due day gives no task, whether completed or not.
  return due ? { time: due, isDone, action: 'Open' } : undefined;
}

function describe(call: UserCall, { module, time, action }: Due): ActionEvent {
  const url = `${call.site.address}/mod/${module.modname}/view.php?id=${module.id}`;
  const course = call.site.records.courses.find((other) => other.id === module.courseid)!;
  return {
    id: module.id,
    name: escapeHtml(module.name),
    url,
    timesort: time,
    modulename: module.modname,
    course: { id: course.id, fullnamedisplay: escapeHtml(course.fullname) },
    action: { name: action, url, actionable: mayOpen(call, module), showitemcount: false, itemcount: 1 },
  };
}
