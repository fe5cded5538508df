import type { Activity, SiteFile } from '@contract/common';
import { mayOpen, mayVisit, openActivity, recordView } from './course-access';
import { fileRecord, moduleContext } from './files';
import type { Module } from './records/courses';
import type { UserCall } from './functions/define';

/** The activities of that type that the user may open, course by course. Courses of others are left out. */
export function activitiesIn(call: UserCall, modname: string, courseids: readonly number[]): [Activity, Module][] {
  const { courses, modules } = call.site.records;
  const open = courses.filter((course) => courseids.includes(course.id) && mayVisit(call, course)).map(({ id }) => id);
  return modules
    .filter((module) => module.modname === modname && open.includes(module.courseid) && mayOpen(call, module))
    .map((module) => [activityRecord(call, module), module]);
}

/** What all log functions do. */
export function logActivityView(
  call: UserCall,
  name: string,
  modname: string,
  instance: number,
  args: object,
): { status: true } {
  recordView(call, openActivity(call, modname, instance), name, args);
  return { status: true };
}

function activityRecord(call: UserCall, { id, instance, courseid, name, description }: Module): Activity {
  const introfiles: SiteFile[] = call.site.records.files
    .filter(({ contextid, area }) => contextid === moduleContext(id) && area === 'intro')
    .map((file) => fileRecord(call.site, file));
  return { id: instance, coursemodule: id, course: courseid, name, intro: description, introfiles };
}
