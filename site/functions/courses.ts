/*
 * Answers questions about courses as a whole: the user's own, the catalogue with its search and
 * categories, and the ways into a course. Catalogue answers go through offer, which yields nothing
 * for a course the caller may not find. Joining goes from findEntrance through checkEntrance to a
 * new enrolment in the records. That enrolment shows up among the user's own courses only once its
 * listed time has come.
 */
import type { OfferedCourse } from '@contract/courses';
import { z } from 'zod';
import { isGuest, roleIn } from '../course-access';
import { refuse } from '../failure';
import { courseContext, fileRecord } from '../files';
import type { Category, Course, CourseEntrance } from '../records/courses';
import { type SiteHandlers, type UserCall, id, text } from './define';

export const courseFunctions = {
  core_course_get_user_courses: {
    params: { userid: id.optional() },
    answer({ userid = 0 }, call) {
      const { courses, enrolments } = call.site.records;
      // An omitted userid and 0 both mean the caller.
      const who = userid || call.account.id;
      // An enrolment stays out of the list until its listed time; one without that time counts at
      // once.
      const own = enrolments
        .filter(({ userid, listed = 0 }) => userid === who && listed <= call.site.now())
        .map(({ courseid }) => courseid);
      return {
        courses: courses
          .filter((course) => own.includes(course.id) && mayFind(call, course))
          // That somebody else is in a course, and how far, is for its teachers to know.
          .filter((course) => who === call.account.id || roleIn(call, course.id) === 'teacher')
          .map(({ id, fullname, summary, category, startdate, enddate, format }) => {
            const progress = progressOf(call, who, id);
            return { id, fullname, summary, progress, category, startdate, enddate, format };
          }),
      };
    },
  },

  core_course_get_courses: {
    params: { field: z.enum(['id', 'ids', 'category']).optional(), value: text.optional() },
    answer({ field, value = '' }, call) {
      // The value may hold several ids: '3,5' becomes 3 and 5. Text that is no number becomes NaN
      // and matches no numeric id.
      const ids = value.split(',').map(Number);
      // Without a field every course is chosen, and the value is ignored.
      const chosen = (course: Course) => !field || ids.includes(field === 'category' ? course.category : course.id);
      return { courses: call.site.records.courses.filter(chosen).flatMap((course) => offer(call, course)) };
    },
  },

  core_course_search_courses: {
    params: { text, page: id, perpage: z.int().positive() },
    answer({ text, page, perpage }, call) {
      const wanted = text.toLowerCase();
      const { courses } = call.site.records;
      // Courses with category 0 are not searched. Name and summary are joined by a space, so a
      // phrase may match across the two.
      const found = courses
        .filter((course) => course.category && `${course.fullname} ${course.summary}`.toLowerCase().includes(wanted))
        .flatMap((course) => offer(call, course));
      // Cut after offer has dropped the hidden courses, so that pages and total agree. Pages count
      // from 0: page 1 with perpage 20 gives the places 20 to 39.
      return { courses: found.slice(page * perpage, (page + 1) * perpage), total: found.length };
    },
  },

  core_course_get_categories: {
    params: { categoryid: id, subcategories: z.boolean() },
    answer({ categoryid, subcategories }, { site }) {
      const { categories, courses } = site.records;
      // Walks down depth first: each child is followed by everything below it before its next
      // sibling. The parents must not form a circle, or this would not end.
      const below = (parent: number): Category[] =>
        categories.filter((other) => other.parent === parent).flatMap((child) => [child, ...below(child.id)]);
      const found = categories.filter(({ id }) => id === categoryid).concat(subcategories ? below(categoryid) : []);
      // The count covers visible courses directly in the category, not those in its subcategories.
      return {
        categories: found.map((category) => ({
          ...category,
          coursecount: courses.filter((course) => course.category === category.id && course.visible).length,
        })),
      };
    },
  },

  core_course_get_options: {
    params: { courseids: z.array(id) },
    answer({ courseids }, call) {
      // Builds one entry for each course id and looks up the caller's role there once.
      const options = (describe: (courseid: number, isTeacher: boolean) => Record<string, boolean>) =>
        Object.fromEntries(courseids.map((id) => [id, describe(id, roleIn(call, id) === 'teacher')]));
      return {
        navOptions: options((courseid, isTeacher) => {
          const takesPart = !isGuest(call, courseid);
          // Teachers get no grades entry here; they have the gradebook among the admOptions
          // instead.
          return { participants: takesPart, grades: takesPart && !isTeacher, badges: true, notes: isTeacher };
        }),
        admOptions: options((_, isTeacher) => ({ update: isTeacher, reports: isTeacher, gradebook: isTeacher })),
      };
    },
  },

  core_course_get_enrolment_methods: {
    params: { courseid: id },
    // Picks the fields one by one, which keeps the password of an entrance out of the answer.
    answer: ({ courseid }, { site }) => ({
      methods: site.records.entrances
        .filter((entrance) => entrance.courseid === courseid)
        .map(({ id, type, name }) => ({ id, type, name })),
    }),
  },

  core_course_get_guest_access: {
    params: { instanceid: id },
    answer({ instanceid }, call) {
      const { password } = findEntrance(call, instanceid, 'guest');
      // Tells only whether a password is needed, not what it is.
      return { status: true, passwordrequired: password !== '' };
    },
  },

  core_course_add_enrolment: {
    params: { courseid: id, instanceid: id, password: text },
    answer({ courseid, instanceid, password }, call) {
      const entrance = findEntrance(call, instanceid, 'self');
      // The entrance was found by its own id, so it must be tied to the course here. Otherwise the
      // key of one course would let a user into another.
      if (entrance.courseid !== courseid) {
        refuse('invalidvalue', 'This is the way into another course.');
      }
      // Whoever already has a role in the course gets the same success, without a check and
      // without a second enrolment.
      if (!roleIn(call, courseid)) {
        checkEntrance(call, entrance, password);
        const { site, account } = call;
        // With the time at 1000 and a delay of 60, the course is listed from 1060. The enrolment
        // itself is stored now and takes up a place at once.
        const listed = site.now() + site.settings.enrolmentdelay;
        site.records.enrolments.push({ courseid, userid: account.id, role: 'student', listed });
      }
      return { status: true };
    },
  },
} satisfies SiteHandlers;

/** Who would not come in with any key hears that first. */
function checkEntrance({ site, account }: UserCall, entrance: CourseEntrance, password: string): void {
  const { courseid, only, places } = entrance;
  const course = site.records.courses.find(({ id }) => id === courseid);
  const learners = site.records.enrolments.filter((other) => other.courseid === courseid && other.role === 'student');
  // An empty only list admits everybody. A course that does not exist is refused in the same way
  // as a hidden one.
  if (!course?.visible || (only.length && !only.includes(account.id))) {
    refuse('nopermission', 'This course is not open to you. Please ask its teacher.');
  }
  // Zero places means no limit. With 30 places, a user still gets in while there are 29 learners
  // and is refused at 30.
  if (places && learners.length >= places) {
    refuse('full', 'All places in this course are taken.');
  }
  if (password !== entrance.password) {
    refuse('invalidkey', password ? 'This key does not fit.' : 'This course needs a key.');
  }
}

/**
 * The type must match too, so the id of a guest entrance cannot be used to enrol.
 */
function findEntrance({ site }: UserCall, instanceid: number, type: CourseEntrance['type']): CourseEntrance {
  const entrance = site.records.entrances.find((other) => other.id === instanceid && other.type === type);
  return entrance ?? refuse('notfound', 'There is no such way into a course.');
}

/**
 * Teachers still find their own course while it is hidden.
 */
function mayFind(call: UserCall, course: Course): boolean {
  return course.visible === 1 || roleIn(call, course.id) === 'teacher';
}

/** What the catalogue says of a course; nothing for a hidden one. */
function offer(call: UserCall, course: Course): OfferedCourse[] {
  const { site } = call;
  const { files, categories, enrolments, entrances } = site.records;
  const { id, fullname, summary, visible, startdate, enddate, format } = course;
  // The result is a list so that callers can use flatMap, where an empty one drops the course.
  if (!mayFind(call, course)) {
    return [];
  }
  const teachers = enrolments.filter(({ courseid, role }) => courseid === id && role === 'teacher');
  // A teacher without an account is left out in the same way.
  const contacts = teachers.flatMap(({ userid }) => site.account(userid) ?? []);
  return [
    {
      id,
      fullname,
      summary,
      visible,
      startdate,
      enddate,
      format,
      categoryname: categories.find((category) => category.id === course.category)?.name ?? '',
      contacts: contacts.map((teacher) => {
        const name = `${teacher.firstname} ${teacher.lastname}`;
        return { id: teacher.id, fullname: name, userfullname: name, userpictureurl: site.pictureOf(teacher) };
      }),
      overviewfiles: files
        .filter(({ contextid, area }) => contextid === courseContext(id) && area === 'overviewfiles')
        .map((file) => fileRecord(site, file)),
      enrollmentmethods: entrances.filter(({ courseid }) => courseid === id).map(({ type }) => type),
    },
  ];
}

/** The share of the tracked activities that the user has completed. */
function progressOf({ site }: UserCall, userid: number, courseid: number): number | undefined {
  const { modules, completions } = site.records;
  // Hidden activities do not count, as they would keep learners from ever reaching 100.
  const tracked = modules.filter((module) => module.courseid === courseid && module.tracking && module.visible);
  // A completion record with state 0 does not count as done.
  const done = tracked.filter(({ id }) =>
    completions.some((completion) => completion.moduleid === id && completion.userid === userid && completion.state),
  );
  // Two of three give 67. Without tracked activities the answer is undefined, which differs from a
  // progress of 0.
  return tracked.length ? Math.round((100 * done.length) / tracked.length) : undefined;
}
