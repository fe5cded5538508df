import { type Visitor, roleIn } from './course-access';
import { MAKERS_COURSE } from './seed/makers-course';

/** The school tries its plug-ins with one class. Others never hear of them. */
export function triesPlugins(visitor: Visitor): boolean {
  const { courses } = visitor.site.records;
  const course = courses.find(({ fullname }) => fullname === MAKERS_COURSE.fullname)!;
  return roleIn(visitor, course.id) !== undefined;
}
