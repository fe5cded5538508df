import type { Activity, Done, SiteFile } from '@contract/common';
import { z } from 'zod';
import { mayOpen, mayVisit, openActivity, recordView } from './course-access';
import { fileRecord, moduleContext } from './files';
import type { Module } from './records/courses';
import { type UserCall, id } from './functions/define';

/** The activities of that type that the user may open, course by course. Courses of others are left out. */
export function activitiesIn(call: UserCall, modname: string, courseids: readonly number[]): [Activity, Module][] {
  const { courses, modules } = call.site.records;
  const open = courses.filter((course) => courseids.includes(course.id) && mayVisit(call, course)).map(({ id }) => id);
  return modules
    .filter((module) => module.modname === modname && open.includes(module.courseid) && mayOpen(call, module))
    .map((module) => [activityRecord(call, module), module]);
}

/** The function that lists the activities of a type under that name. `describe` tells what only this type has. */
export function listsActivities<List extends string, Own extends object>(
  modname: string,
  list: List,
  describe: (activity: Activity, call: UserCall, module: Module) => Own,
) {
  return {
    params: { courseids: z.array(id) },
    answer({ courseids }: { courseids: number[] }, call: UserCall) {
      const found = activitiesIn(call, modname, courseids);
      const activities = found.map(([activity, module]) => ({ ...activity, ...describe(activity, call, module) }));
      return { [list]: activities } as Record<List, (Activity & Own)[]>;
    },
  };
}

/** The function that is told of views of an activity, whose id it gets under that name. */
export function logsViews<Id extends string>(modname: string, instanceid: Id) {
  return {
    params: { [instanceid]: id } as Record<Id, typeof id>,
    answer(args: Record<Id, number>, call: UserCall): Done {
      recordView(call, openActivity(call, modname, args[instanceid]), `mod_${modname}_log_view`, args);
      return { status: true };
    },
  };
}

function activityRecord(call: UserCall, { id, instance, courseid, name, description }: Module): Activity {
  const introfiles: SiteFile[] = call.site.records.files
    .filter(({ contextid, area }) => contextid === moduleContext(id) && area === 'intro')
    .map((file) => fileRecord(call.site, file));
  return { id: instance, coursemodule: id, course: courseid, name, intro: description, introfiles };
}
