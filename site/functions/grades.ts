/*
 * Gives out grades: an overview of the caller's courses, the table of one course, and the items of
 * one activity. The figures come from the gradebook; the code here decides who may read them.
 * Requests that name a user pass checkReader first.
 */
import { enterCourse, roleIn } from '../course-access';
import { escapeHtml } from '../escape-html';
import { refuse } from '../failure';
import { Gradebook, moduleGradesOf } from '../gradebook';
import { type SiteHandlers, type UserCall, id } from './define';

/** In the order of the table. */
const COLUMNS = [
  'grade',
  'range',
  'percentage',
  'weight',
  'lettergrade',
  'rank',
  'average',
  'contributiontocoursetotal',
];

export const gradeFunctions = {
  core_grade_get_course_grades: {
    params: {},
    // Lists only courses in which the caller is a student. A total that is empty or zero shows as
    // a dash.
    answer: (_args, { site, account }) => ({
      grades: site.records.courses
        .filter(({ id: courseid }) => roleIn({ site, account }, courseid) === 'student')
        .map(({ id: courseid, fullname }) => ({
          courseid,
          courseFullName: escapeHtml(fullname),
          grade: new Gradebook(site, courseid).totalOf(account.id) || '–',
        })),
    }),
  },
  core_grade_get_items: {
    params: { courseid: id, userid: id },
    answer({ courseid, userid }, call) {
      checkReader(call, courseid, userid);
      return {
        columns: ['gradeitem', ...COLUMNS, 'feedback'],
        items: new Gradebook(call.site, courseid).rowsOf(userid),
      };
    },
  },
  core_grade_get_module_items: {
    params: { courseid: id, moduleid: id, userid: id },
    answer({ courseid, moduleid, userid }, call) {
      checkReader(call, courseid, userid);
      // The activity must lie in the checked course. Otherwise a teacher of course 1 could name it
      // together with an activity of course 2 and read grades there.
      const module = call.site.records.modules.find((other) => other.id === moduleid && other.courseid === courseid);
      if (!module) {
        refuse('notfound', 'There is no such activity in this course.');
      }
      // The last argument tells whether the reader is a teacher, not whether the graded user is
      // one.
      return { items: moduleGradesOf(call.site, module, userid, roleIn(call, courseid) === 'teacher') };
    },
  },
} satisfies SiteHandlers;

/** Learners see their own grades, teachers those of all in their course. */
function checkReader(call: UserCall, courseid: number, userid: number): void {
  enterCourse(call, courseid);
  if (userid !== call.account.id && roleIn(call, courseid) !== 'teacher') {
    refuse('nopermission', 'You may see your own grades only.');
  }
}
