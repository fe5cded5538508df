/*
 * Describes how learning plans and courses are read together with their competencies, and how
 * views of them are logged. Plan and course answers share `Competency`, `UserCompetency` and
 * `CompetencyStatistics`, so a change to one of these reaches both sides. The list answers carry
 * the ids that the calls for a single plan or competency take. The log calls are separate from the
 * reads and answer only with `Done`.
 */
import type { Done, Person, PlainText, UnixSeconds } from './common';

export interface LearningPlan {
  id: number;
  name: PlainText;
  userid: number;
  duedate: UnixSeconds;
  /**
   * Carries no id, so the template can be shown by its short name but not looked up from here.
   */
  template?: { shortname: PlainText };
  /** 0: draft, 1: active, 2: complete, 3: waiting for review, 4: in review. */
  status: 0 | 1 | 2 | 3 | 4;
}

export interface Competency {
  id: number;
  shortname: PlainText;
  idnumber: PlainText;
  description: string;
}

export interface CompetencyPath {
  framework: { name: PlainText };
  /** From the framework down to the parent. */
  ancestors: { id: number; name: PlainText }[];
}

export interface CompetencySummary {
  competency: Competency;
  comppath: CompetencyPath;
  hasrelatedcompetencies: boolean;
  relatedcompetencies: Competency[];
}

/** How far a user has come in a competency. */
export interface UserCompetency {
  /**
   * Missing is a third case beside true and false; a plain truth test would merge it with false.
   */
  proficiency?: boolean;
  gradename: PlainText;
  /** 0: idle, 3: waiting for review, 4: in review. */
  status: 0 | 3 | 4;
}

export interface CompetencyEvidence {
  descidentifier?: string;
  desca?: PlainText;
  description: PlainText;
  /**
   * Not a `Person`: the picture has another key, so this value does not fit where a `Person` is
   * expected.
   */
  actionuser?: { id: number; fullname: PlainText; profileimageurlsmall: string };
  timemodified: UnixSeconds;
  gradename: PlainText;
  note?: string;
}

/**
 * Plan and course answers both use this shape. Since both ratings are optional, a reader has to
 * check for the one that fits the call.
 */
export interface UserCompetencySummary {
  competency: CompetencySummary;
  /** In a plan. */
  usercompetency?: UserCompetency;
  /** In a course. */
  usercompetencycourse?: UserCompetency;
  user: Person;
  evidence: CompetencyEvidence[];
}

export interface CompetencyModule {
  name: string;
  url: string;
  iconurl?: string;
}

export interface CompetencyStatistics {
  competencycount: number;
  proficientcompetencycount: number;
  proficientcompetencypercentage: number;
  /** Without "%". */
  proficientcompetencypercentageformatted: string;
}

export interface LearningPlanDetails extends CompetencyStatistics {
  plan: LearningPlan;
  /**
   * Here the user's state is required for each competency, whereas `CourseCompetency` may come
   * without one.
   */
  competencies: { competency: Competency; usercompetency: UserCompetency }[];
}

export interface CourseCompetency {
  competency: Competency;
  usercompetencycourse?: UserCompetency;
  comppath: CompetencyPath;
  coursemodules: CompetencyModule[];
}

export interface CourseCompetencies {
  statistics: CompetencyStatistics & { leastproficientcount: number; leastproficient: Competency[] };
  settings: { pushratingstouserplans: boolean };
  competencies: CourseCompetency[];
}

export interface CompetencyFunctions {
  core_competency_get_plans: { args: { userid?: number }; answer: { plans: LearningPlan[] } };
  core_competency_get_plan: { args: { planid: number }; answer: LearningPlanDetails };
  core_competency_get_plan_competency: {
    args: { planid: number; competencyid: number };
    answer: { plan: LearningPlan; usercompetencysummary: UserCompetencySummary };
  };
  core_competency_get_course_competency: {
    args: { courseid: number; competencyid: number; userid?: number };
    answer: { usercompetencysummary: UserCompetencySummary; coursemodules: CompetencyModule[] };
  };
  core_competency_get_competency: { args: { competencyid: number }; answer: CompetencySummary };
  core_competency_get_course_competencies: {
    args: { courseid: number; userid?: number };
    answer: CourseCompetencies;
  };
  core_competency_log_competency_view: { args: { competencyid: number }; answer: Done };
  core_competency_log_plan_competency_view: {
    args: { planid: number; competencyid: number; planstatus?: number; userid?: number };
    answer: Done;
  };
  core_competency_log_course_competency_view: {
    args: { courseid: number; competencyid: number; userid?: number };
    answer: Done;
  };
}
