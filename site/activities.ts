import type { Activity, SiteFile } from '@contract/common';
import { mayOpen, openActivity, recordView, roleIn } from './course-access';
import { fileRecord, moduleContext } from './files';
import type { Module } from './records/courses';
import type { UserCall } from './functions/define';

/** The activities of that type that the user may open, course by course. Courses of others are left out. */
export function activitiesIn(call: UserCall, modname: string, courseids: readonly number[]): [Activity, Module][] {
  return call.site.records.modules
    .filter((module) => module.modname === modname && courseids.includes(module.courseid))
    .filter((module) => roleIn(call, module.courseid) && mayOpen(call, module))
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
