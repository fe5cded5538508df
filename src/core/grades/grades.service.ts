import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import type { ModuleGradeItem } from '@contract/grades';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreGradesCourseGrade } from './grades.records';

/** How the cache keys of all that is read here begin. */
export const GRADES_KEYS = 'CoreGrades:';
const COURSES_KEY = `${GRADES_KEYS}courses`;

/** What the site knows of grades. */
@Injectable({ providedIn: 'root' })
export class CoreGradesProvider {
  private readonly sites = inject(CoreSitesProvider);

  /** The signed-in user's grade in each of the courses. */
  async getCourseGrades(siteId?: string): Promise<CoreGradesCourseGrade[]> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('core_grade_get_course_grades', {}, { cacheKey: COURSES_KEY })).grades;
  }

  async invalidateCourseGrades(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(COURSES_KEY);
  }

  /** All that the user is graded for in the course, category by category. */
  async getGradeItems(courseid: number, userid: number, siteId?: string): Promise<SiteAnswer<'core_grade_get_items'>> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_grade_get_items', { courseid, userid }, { cacheKey: userKey(courseid, userid) });
  }

  /** `moduleid` is the id of the course module. */
  async getModuleItems(
    courseid: number,
    moduleid: number,
    userid: number,
    siteId?: string,
  ): Promise<ModuleGradeItem[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: userKey(courseid, userid) };
    return (await site.read('core_grade_get_module_items', { courseid, moduleid, userid }, options)).items;
  }

  /** What was read of the user's grades in the course is old. For whoever has changed one of them, too. */
  async invalidateUserGrades(courseId: number, userId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(userKey(courseId, userId));
  }

  /** The same for everybody in the course: a grade can be that of a whole team. */
  async invalidateGradesOfAll(courseId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(userKey(courseId, ''));
  }
}

function userKey(courseId: number, userId: number | ''): string {
  return `${GRADES_KEYS}user:${courseId}:${userId}`;
}
