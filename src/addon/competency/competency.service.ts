/*
 * Reads plans, competencies and their ratings from the site's web services and logs when a
 * competency was viewed. Each read stores its answer under a key from the functions at the end,
 * and has an invalidating counterpart that builds the same key or its beginning. Reader and
 * counterpart must therefore be changed together. Where a read takes a user, leaving it out means
 * the signed-in one. The logging methods write and use no cache key.
 */
import { Injectable, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type {
  AddonCompetencyCourseData,
  AddonCompetencyInCourseData,
  AddonCompetencyInPlanData,
  AddonCompetencyPlan,
  AddonCompetencyPlanData,
  AddonCompetencySummary,
} from './competency.records';

/** How the cache keys of all that is read here begin. */
export const COMPETENCY_KEYS = 'AddonCompetency:';

/** What users learn to do, by their plans and courses, and what shows that they can do it. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyProvider {
  // States of a plan.
  static readonly STATUS_DRAFT = 0;
  static readonly STATUS_ACTIVE = 1;
  static readonly STATUS_COMPLETE = 2;
  // Of the rating of a competency; a plan can be under review, too.
  static readonly REVIEW_STATUS_IDLE = 0;
  static readonly REVIEW_STATUS_WAITING_FOR_REVIEW = 3;
  static readonly REVIEW_STATUS_IN_REVIEW = 4;

  private readonly sites = inject(CoreSitesProvider);

  arePlansAvailable(): boolean {
    // False as well when there is no current site.
    return this.sites.getCurrentSite()?.wsAvailable('core_competency_get_plans') ?? false;
  }

  areCourseCompetenciesAvailable(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_competency_get_course_competencies') ?? false;
  }

  /**
   * The default is worked out at each call, so it follows a change of user. The id is part of the
   * key, too, which keeps the plans of different users apart. The lowercase parameter name is that
   * of the web service's argument, so the shorthand below builds the request.
   */
  async getLearningPlans(userid = this.ownId()): Promise<AddonCompetencyPlan[]> {
    const site = await this.sites.getSite();
    return (await site.read('core_competency_get_plans', { userid }, { cacheKey: plansKey(userid) })).plans;
  }

  invalidateLearningPlans(userId = this.ownId()): Promise<void> {
    return this.invalidate(plansKey(userId));
  }

  async getLearningPlan(planid: number): Promise<AddonCompetencyPlanData> {
    const site = await this.sites.getSite();
    return site.read('core_competency_get_plan', { planid }, { cacheKey: planKey(planid) });
  }

  invalidateLearningPlan(planId: number): Promise<void> {
    return this.invalidate(planKey(planId));
  }

  async getCompetencyInPlan(planid: number, competencyid: number): Promise<AddonCompetencyInPlanData> {
    const site = await this.sites.getSite();
    const options = { cacheKey: inPlanKey(planid, competencyid) };
    return site.read('core_competency_get_plan_competency', { planid, competencyid }, options);
  }

  invalidateCompetencyInPlan(planId: number, competencyId: number): Promise<void> {
    return this.invalidate(inPlanKey(planId, competencyId));
  }

  async getCompetencyInCourse(
    courseid: number,
    competencyid: number,
    userid = this.ownId(),
  ): Promise<AddonCompetencyInCourseData> {
    const site = await this.sites.getSite();
    const options = { cacheKey: inCourseKey(courseid, competencyid, userid) };
    return site.read('core_competency_get_course_competency', { courseid, competencyid, userid }, options);
  }

  /** Whoever is asked about. */
  async invalidateCompetencyInCourse(courseId: number, competencyId: number): Promise<void> {
    const site = await this.sites.getSite();
    // The empty user leaves a key that ends in a colon: course 2 and competency 6 give
    // "AddonCompetency:incourse:2:6:", the beginning for every user of that pair. Without the last
    // colon, competency 60 would match as well.
    await site.invalidateWsCacheForKeyStartingWith(inCourseKey(courseId, competencyId, ''));
  }

  async getCompetencySummary(competencyid: number): Promise<AddonCompetencySummary> {
    const site = await this.sites.getSite();
    return site.read('core_competency_get_competency', { competencyid }, { cacheKey: summaryKey(competencyid) });
  }

  invalidateCompetencySummary(competencyId: number): Promise<void> {
    return this.invalidate(summaryKey(competencyId));
  }

  async getCourseCompetencies(courseid: number, userid = this.ownId()): Promise<AddonCompetencyCourseData> {
    const site = await this.sites.getSite();
    const options = { cacheKey: courseKey(courseid, userid) };
    return site.read('core_competency_get_course_competencies', { courseid, userid }, options);
  }

  /**
   * Drops the entry of one user; invalidateCourses reaches those of all users in the course.
   */
  invalidateCourseCompetencies(courseId: number, userId = this.ownId()): Promise<void> {
    return this.invalidate(courseKey(courseId, userId));
  }

  /** Whoever is asked about. Without an id for every course. */
  async invalidateCourses(courseId?: number): Promise<void> {
    // For course 2 the beginning is "AddonCompetency:course:2:", without an id just
    // "AddonCompetency:course:". Neither matches the "incourse:" keys, which differ right after
    // the common prefix, so single competencies stay cached. The test is for undefined, so 0 would
    // be taken as a course id.
    const start = courseId === undefined ? `${COMPETENCY_KEYS}course:` : courseKey(courseId, '');
    await (await this.sites.getSite()).invalidateWsCacheForKeyStartingWith(start);
  }

  async logCompetencyView(competencyid: number): Promise<void> {
    await (await this.sites.getSite()).write('core_competency_log_competency_view', { competencyid });
  }

  async logCompetencyInPlanView(
    planid: number,
    competencyid: number,
    planstatus?: number,
    userid?: number,
  ): Promise<void> {
    // Status and user go out as they came: unlike in the reads, a missing user is not replaced by
    // the signed-in one.
    const args = { planid, competencyid, planstatus, userid };
    await (await this.sites.getSite()).write('core_competency_log_plan_competency_view', args);
  }

  async logCompetencyInCourseView(courseid: number, competencyid: number, userid?: number): Promise<void> {
    const args = { courseid, competencyid, userid };
    await (await this.sites.getSite()).write('core_competency_log_course_competency_view', args);
  }

  private ownId(): number {
    return this.sites.getCurrentSiteUserId();
  }

  /**
   * For one complete key. Entries of several users need the variant that matches by beginning.
   */
  private async invalidate(key: string): Promise<void> {
    await (await this.sites.getSite()).invalidateWsCacheForKey(key);
  }
}

function plansKey(userId: number): string {
  return `${COMPETENCY_KEYS}plans:${userId}`;
}

function planKey(planId: number): string {
  return `${COMPETENCY_KEYS}plan:${planId}`;
}

function inPlanKey(planId: number, competencyId: number): string {
  return `${COMPETENCY_KEYS}inplan:${planId}:${competencyId}`;
}

/**
 * The user has to stay last, since invalidateCompetencyInCourse passes an empty one to get the
 * beginning that all users share.
 */
function inCourseKey(courseId: number, competencyId: number, userId: number | ''): string {
  return `${COMPETENCY_KEYS}incourse:${courseId}:${competencyId}:${userId}`;
}

function summaryKey(competencyId: number): string {
  return `${COMPETENCY_KEYS}summary:${competencyId}`;
}

/**
 * Here, too, the user comes last so that it can be left empty. invalidateCourses spells out the
 * part up to "course:" itself, so a change to this pattern has to be made there as well.
 */
function courseKey(courseId: number, userId: number | ''): string {
  return `${COMPETENCY_KEYS}course:${courseId}:${userId}`;
}
