import { Injectable, inject } from '@angular/core';
import type { CourseCategory, CourseOptions, EnrolmentMethod, OfferedCourse } from '@contract/courses';
import type { SiteAnswer, SiteFunctionName } from '@contract/functions';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreEnrolledCourseRecord } from './courses.records';

type CourseField = 'id' | 'ids' | 'category';

const PREFIX = 'CoreCourses:';
const USER_COURSES_KEY = `${PREFIX}user`;
const OPTIONS_KEY = `${PREFIX}options:`;
const SEARCH_PAGE = 10;

/** The courses of a site: those of the user, and those on offer. The switches speak of the current site. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesProvider {
  /** Event: the user has joined or left a course. */
  static readonly EVENT_MY_COURSES_UPDATED = 'my_courses_updated';
  /** Error code of `selfEnrol`: the course wants a key, and this is not it. */
  static readonly ENROL_INVALID_KEY = 'invalidkey';

  private readonly sites = inject(CoreSitesProvider);

  /** With `preferCache` a stored answer will do, whatever its age. */
  async getUserCourses(preferCache = false, siteId?: string): Promise<CoreEnrolledCourseRecord[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: USER_COURSES_KEY, preferCache };
    return (await site.read('core_course_get_user_courses', {}, options)).courses;
  }

  /** Fails when the user is not enrolled in the course. */
  async getUserCourse(courseId: number, preferCache = false, siteId?: string): Promise<CoreEnrolledCourseRecord> {
    const courses = await this.getUserCourses(preferCache, siteId);
    return find(courses, courseId);
  }

  invalidateUserCourses(siteId?: string): Promise<void> {
    return this.invalidate(USER_COURSES_KEY, siteId);
  }

  /** `value` is an id, or "3,7,12" for "ids". Without a field all courses come, the site home too. */
  async getCoursesByField(field?: CourseField, value: string | number = '', siteId?: string): Promise<OfferedCourse[]> {
    const site = await this.sites.getSite(siteId);
    const args = field ? { field, value: String(value) } : {};
    return (await site.read('core_course_get_courses', args, { cacheKey: coursesKey(field, value) })).courses;
  }

  invalidateCoursesByField(field?: CourseField, value: string | number = '', siteId?: string): Promise<void> {
    return this.invalidate(coursesKey(field, value), siteId);
  }

  /** Whether the user is enrolled or not. */
  async getCourse(courseId: number, siteId?: string): Promise<OfferedCourse> {
    return find(await this.getCoursesByField('id', courseId, siteId), courseId);
  }

  invalidateCourse(courseId: number, siteId?: string): Promise<void> {
    return this.invalidateCoursesByField('id', courseId, siteId);
  }

  /** `total` counts the courses of all pages. The first page is 0. */
  async search(text: string, page = 0, siteId?: string): Promise<{ courses: OfferedCourse[]; total: number }> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_course_search_courses', { text, page, perpage: SEARCH_PAGE });
  }

  /** The category itself, and all below it with `addSubcategories`. The id 0 stands above all categories. */
  async getCategories(categoryid: number, subcategories = false, siteId?: string): Promise<CourseCategory[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: categoriesKey(categoryid, subcategories) };
    return (await site.read('core_course_get_categories', { categoryid, subcategories }, options)).categories;
  }

  invalidateCategories(categoryId: number, addSubcategories = false, siteId?: string): Promise<void> {
    return this.invalidate(categoriesKey(categoryId, addSubcategories), siteId);
  }

  /** What the user may see and do in each course, by course id. Courses of which the site does not say it are missing. */
  async getCoursesAdminAndNavOptions(
    courseids: readonly number[],
    siteId?: string,
  ): Promise<{ navOptions: Record<number, CourseOptions>; admOptions: Record<number, CourseOptions> }> {
    const nothing = { navOptions: {}, admOptions: {} };
    if (!courseids.length) {
      return nothing;
    }
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: OPTIONS_KEY + courseids.join() };
    return site.read('core_course_get_options', { courseids: [...courseids] }, options).catch(() => nothing);
  }

  invalidateUserNavigationOptions(siteId?: string): Promise<void> {
    return this.invalidateOptions(siteId);
  }

  /** They come with the navigation options, in one answer. */
  invalidateUserAdministrationOptions(siteId?: string): Promise<void> {
    return this.invalidateOptions(siteId);
  }

  async getCourseEnrolmentMethods(courseid: number, siteId?: string): Promise<EnrolmentMethod[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: methodsKey(courseid) };
    return (await site.read('core_course_get_enrolment_methods', { courseid }, options)).methods;
  }

  invalidateCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<void> {
    return this.invalidate(methodsKey(courseId), siteId);
  }

  /** `instanceid` is the id of an enrolment method of the type "guest". */
  async getCourseGuestEnrolmentInfo(
    instanceid: number,
    siteId?: string,
  ): Promise<SiteAnswer<'core_course_get_guest_access'>> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_course_get_guest_access', { instanceid }, { cacheKey: guestKey(instanceid) });
  }

  invalidateCourseGuestEnrolmentInfo(instanceId: number, siteId?: string): Promise<void> {
    return this.invalidate(guestKey(instanceId), siteId);
  }

  /**
   * @param password empty for none
   * @param instanceid id of an enrolment method of the type "self"
   */
  async selfEnrol(courseid: number, password: string, instanceid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_course_add_enrolment', { courseid, password, instanceid });
  }

  isMyCoursesDisabledInSite(): boolean {
    return this.isDisabled('CoreCourses_myCourses');
  }

  isSearchCoursesDisabledInSite(): boolean {
    return this.isDisabled('CoreCourses_search');
  }

  /** Whether a course cannot be downloaded as a whole. */
  isDownloadCourseDisabledInSite(): boolean {
    return this.isDisabled('CoreCourses_downloadCourse');
  }

  /** Whether the courses of a list cannot be downloaded at once. */
  isDownloadCoursesDisabledInSite(): boolean {
    return this.isDisabled('CoreCourses_downloadCourses');
  }

  isGetCoursesByFieldAvailable(): boolean {
    return this.isOffered('core_course_get_courses');
  }

  canGetAdminAndNavOptions(): boolean {
    return this.isOffered('core_course_get_options');
  }

  isGuestWSAvailable(): boolean {
    return this.isOffered('core_course_get_guest_access');
  }

  private async invalidate(key: string, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(key);
  }

  private async invalidateOptions(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(OPTIONS_KEY);
  }

  private isDisabled(feature: string): boolean {
    return this.sites.getCurrentSite()?.isFeatureDisabled(feature) ?? false;
  }

  private isOffered(name: SiteFunctionName): boolean {
    return this.sites.getCurrentSite()?.wsAvailable(name) ?? false;
  }
}

function find<Course extends { id: number }>(courses: readonly Course[], courseId: number): Course {
  const course = courses.find(({ id }) => id === courseId);
  if (!course) {
    throw new CoreError('local', '', 'notfound');
  }
  return course;
}

function coursesKey(field = '', value: string | number): string {
  return `${PREFIX}courses:${field}:${value}`;
}

function categoriesKey(categoryId: number, addSubcategories: boolean): string {
  return `${PREFIX}categories:${categoryId}:${addSubcategories}`;
}

function methodsKey(courseId: number): string {
  return `${PREFIX}methods:${courseId}`;
}

function guestKey(instanceId: number): string {
  return `${PREFIX}guest:${instanceId}`;
}
