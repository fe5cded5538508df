import type { Done, PlainText, SiteFile, UnixSeconds, ZeroOne } from './common';

/** A course of the signed-in user. */
export interface UserCourse {
  id: number;
  fullname: PlainText;
  summary: string;
  /** 0 to 100; missing when the course does not track it. */
  progress?: number;
  /** Id of the category. */
  category: number;
  startdate: UnixSeconds;
  enddate: UnixSeconds;
  /** Name of the course format, such as "topics". */
  format: string;
}

export interface CourseContact {
  id: number;
  fullname: PlainText;
  userfullname: PlainText;
  userpictureurl: string;
}

/** A course as those see it who look for one. */
export interface OfferedCourse {
  id: number;
  fullname: PlainText;
  summary: string;
  visible: ZeroOne;
  startdate: UnixSeconds;
  enddate: UnixSeconds;
  format: string;
  categoryname: PlainText;
  contacts: CourseContact[];
  overviewfiles: SiteFile[];
  enrollmentmethods: string[];
}

export interface CourseCategory {
  id: number;
  name: PlainText;
  description: string;
  /** Id of the category above; 0 for none. */
  parent: number;
  coursecount: number;
}

/** What the user may see or do in a course, by name. */
export type CourseOptions = Record<string, boolean>;

export interface EnrolmentMethod {
  id: number;
  type: 'self' | 'guest' | 'paypal';
  name: PlainText;
}

export interface CourseFunctions {
  core_course_get_user_courses: { args: { userid?: number }; answer: { courses: UserCourse[] } };
  /** `value` is an id, or "3,7,12" for "ids". Without a field all courses come, the site home too. */
  core_course_get_courses: {
    args: { field?: 'id' | 'ids' | 'category'; value?: string };
    answer: { courses: OfferedCourse[] };
  };
  core_course_search_courses: {
    args: { text: string; page: number; perpage: number };
    answer: { courses: OfferedCourse[]; total: number };
  };
  /** The category itself and all below it; 0 is above them all. */
  core_course_get_categories: {
    args: { categoryid: number; subcategories: boolean };
    answer: { categories: CourseCategory[] };
  };
  /** By course id. */
  core_course_get_options: {
    args: { courseids: number[] };
    answer: { navOptions: Record<number, CourseOptions>; admOptions: Record<number, CourseOptions> };
  };
  core_course_get_enrolment_methods: { args: { courseid: number }; answer: { methods: EnrolmentMethod[] } };
  core_course_get_guest_access: {
    args: { instanceid: number };
    answer: { status: boolean; passwordrequired: boolean };
  };
  core_course_add_enrolment: { args: { courseid: number; instanceid: number; password: string }; answer: Done };
}
