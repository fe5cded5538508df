import type { CalendarEvent } from '@contract/calendar';
import type { CourseCategory, UserCourse } from '@contract/courses';

type Course = Pick<UserCourse, 'id' | 'category'>;
type Category = Pick<CourseCategory, 'id' | 'parent'>;

/**
 * Whether the event concerns whoever looks at one course: the user's own events and the site's always do.
 *
 * @param categories all of the site; without them every event of a category counts
 */
export function concernsCourse(
  { eventtype, categoryid, courseid }: CalendarEvent,
  course: Course,
  categories: readonly Category[],
  siteHomeId: number,
): boolean {
  if (eventtype === 'user' || eventtype === 'site') {
    return true;
  }
  if (eventtype === 'category') {
    return !categoryid || !categories.length || findPath(course.category, categories).includes(categoryid);
  }
  return courseid === siteHomeId || courseid === course.id;
}

/** The category and all above it. */
function findPath(id: number, categories: readonly Category[]): number[] {
  const path: number[] = [];
  for (let next: number | undefined = id; next && !path.includes(next); ) {
    path.push(next);
    next = categories.find((category) => category.id === next)?.parent;
  }
  return path;
}
