import type { UnixSeconds } from '@contract/common';
import { mayOpen, mayVisit } from './course-access';
import type { Visitor } from './course-access';
import type { ActivityDate } from './features/feature';
import type { Module } from './records/courses';

export interface DatedActivity extends ActivityDate {
  /** The same for the same date of the same activity, whatever its time. */
  readonly id: number;
  readonly module: Module;
}

/** Above the ids of everything else that calendars hold. */
const FIRST_ID = 100_000;
const DATES_OF_ONE = 10;

/** The dates of the activities that the user may open in these courses, the earliest first. */
export function findActivityDates(
  visitor: Visitor,
  courseids: readonly number[],
  from: UnixSeconds = 1,
  to = Infinity,
): DatedActivity[] {
  const { courses, modules } = visitor.site.records;
  const open = courses
    .filter((course) => courseids.includes(course.id) && mayVisit(visitor, course))
    .map(({ id }) => id);
  return modules
    .filter((module) => open.includes(module.courseid) && mayOpen(visitor, module))
    .flatMap((module) => datesOf(visitor, module))
    .filter(({ time }) => time >= from && time < to)
    .sort((a, b) => a.time - b.time);
}

function datesOf({ site }: Visitor, module: Module): DatedActivity[] {
  const [findOwn] = site.features.flatMap(({ dates }) => dates?.[module.modname] ?? []);
  const dates = findOwn?.(site, module) ?? [{ type: 'due', time: module.due }];
  return dates.map((date, index) => ({ ...date, id: FIRST_ID + module.id * DATES_OF_ONE + index, module }));
}
