import type * as contract from '@contract/competencies';
import type { Person } from '@contract/common';
import type { SiteAnswer } from '@contract/functions';

export type AddonCompetencyPlan = contract.LearningPlan;
export type AddonCompetencyPlanData = contract.LearningPlanDetails;
export type AddonCompetencyPath = contract.CompetencyPath;
export type AddonCompetencySummary = contract.CompetencySummary;
export type AddonCompetencyUserCompetency = contract.UserCompetency;
export type AddonCompetencyEvidence = contract.CompetencyEvidence;
export type AddonCompetencyUserSummary = contract.UserCompetencySummary;
export type AddonCompetencyInPlanData = SiteAnswer<'core_competency_get_plan_competency'>;
export type AddonCompetencyInCourseData = SiteAnswer<'core_competency_get_course_competency'>;
export type AddonCompetencyCourseModule = contract.CompetencyModule;
export type AddonCompetencyCourseData = contract.CourseCompetencies;

/** True stands for an icon in place of a picture. */
export type AddonCompetencyUser = Pick<Person, 'id' | 'fullname'> & { readonly profileimageurl: string | true };

/** Where a user's competency stands: in a plan, or in a course. Without a user it is that of the signed-in one. */
export interface AddonCompetencyPlace {
  readonly planId?: number;
  readonly courseId?: number;
  readonly userId?: number;
}
