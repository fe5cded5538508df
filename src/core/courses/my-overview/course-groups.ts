import type { UnixSeconds } from '@contract/common';
import type { CoreEnrolledCourseRecord } from '../courses.records';

export type CoreCourseGroup = 'inprogress' | 'future' | 'past';

/** The dates alone decide. A course that begins or ends right now is in progress, and one without an end never past. */
export function courseGroupOf({ startdate, enddate }: CoreEnrolledCourseRecord, now: UnixSeconds): CoreCourseGroup {
  if (startdate > now) {
    return 'future';
  }
  return enddate && enddate < now ? 'past' : 'inprogress';
}

export function sortByName(courses: readonly CoreEnrolledCourseRecord[]): readonly CoreEnrolledCourseRecord[] {
  const name = ({ fullname }: CoreEnrolledCourseRecord) => fullname.toLowerCase();
  return courses.toSorted((one, other) => name(one).localeCompare(name(other)));
}
