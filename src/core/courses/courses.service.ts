import type { CourseCategory, CourseOptions, EnrolmentMethod, OfferedCourse } from '@contract/courses';
import type { SiteAnswer } from '@contract/functions';
import type { CoreEnrolledCourseRecord } from './courses.records';

/** The courses of a site: those of the user, and those on offer. The switches speak of the current site. */
export abstract class CoreCoursesProvider {
  /** Event: the user has joined or left a course. */
  static readonly EVENT_MY_COURSES_UPDATED = 'my_courses_updated';
  /** Error code of `selfEnrol`: the course wants a key, and this is not it. */
  static readonly ENROL_INVALID_KEY = 'invalidkey';

  /** With `preferCache` a stored answer will do, whatever its age. */
  abstract getUserCourses(preferCache?: boolean, siteId?: string): Promise<CoreEnrolledCourseRecord[]>;

  /** Fails when the user is not enrolled in the course. */
  abstract getUserCourse(courseId: number, preferCache?: boolean, siteId?: string): Promise<CoreEnrolledCourseRecord>;

  abstract invalidateUserCourses(siteId?: string): Promise<void>;

  /** `value` is an id, or "3,7,12" for "ids". Without a field all courses come, the site home too. */
  abstract getCoursesByField(
    field?: 'id' | 'ids' | 'category',
    value?: string | number,
    siteId?: string,
  ): Promise<OfferedCourse[]>;

  abstract invalidateCoursesByField(
    field?: 'id' | 'ids' | 'category',
    value?: string | number,
    siteId?: string,
  ): Promise<void>;

  /** Whether the user is enrolled or not. */
  abstract getCourse(courseId: number, siteId?: string): Promise<OfferedCourse>;

  abstract invalidateCourse(courseId: number, siteId?: string): Promise<void>;

  /** `total` counts the courses of all pages. The first page is 0. */
  abstract search(text: string, page?: number, siteId?: string): Promise<{ courses: OfferedCourse[]; total: number }>;

  /** The category itself, and all below it with `addSubcategories`. The id 0 stands above all categories. */
  abstract getCategories(categoryId: number, addSubcategories?: boolean, siteId?: string): Promise<CourseCategory[]>;

  abstract invalidateCategories(categoryId: number, addSubcategories?: boolean, siteId?: string): Promise<void>;

  /** What the user may see and do in each course, by course id. */
  abstract getCoursesAdminAndNavOptions(
    courseIds: readonly number[],
    siteId?: string,
  ): Promise<{ navOptions: Record<number, CourseOptions>; admOptions: Record<number, CourseOptions> }>;

  abstract invalidateUserNavigationOptions(siteId?: string): Promise<void>;

  abstract invalidateUserAdministrationOptions(siteId?: string): Promise<void>;

  abstract getCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<EnrolmentMethod[]>;

  abstract invalidateCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<void>;

  /** `instanceId` is the id of an enrolment method of the type "guest". */
  abstract getCourseGuestEnrolmentInfo(
    instanceId: number,
    siteId?: string,
  ): Promise<SiteAnswer<'core_course_get_guest_access'>>;

  abstract invalidateCourseGuestEnrolmentInfo(instanceId: number, siteId?: string): Promise<void>;

  /**
   * @param key empty for none
   * @param instanceId id of an enrolment method of the type "self"
   */
  abstract selfEnrol(courseId: number, key: string, instanceId: number, siteId?: string): Promise<void>;

  abstract isMyCoursesDisabledInSite(): boolean;

  abstract isSearchCoursesDisabledInSite(): boolean;

  /** Whether a course cannot be downloaded as a whole. */
  abstract isDownloadCourseDisabledInSite(): boolean;

  /** Whether the courses of a list cannot be downloaded at once. */
  abstract isDownloadCoursesDisabledInSite(): boolean;

  abstract isGetCoursesByFieldAvailable(): boolean;

  abstract canGetAdminAndNavOptions(): boolean;

  abstract isGuestWSAvailable(): boolean;
}
