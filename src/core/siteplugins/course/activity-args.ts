import type { CoreCourseModuleRecord } from '@core/course/course.records';

/** The arguments of all functions of an activity. Answers are stored by them, so screen and download share these. */
export function activityArgs({ id: cmid }: CoreCourseModuleRecord, courseid: number): Record<string, unknown> {
  return { courseid, cmid };
}
