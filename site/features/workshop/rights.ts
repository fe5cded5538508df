/*
 * Decides who may see and do what in a workshop. A visitor and a module are joined with the stored
 * settings into one opened workshop, and the checks work from that: the role in the course, the
 * phase, and the submissions and assessments found in the site records. To open a single
 * submission or assessment, the record is found first, then its workshop, and then the right to
 * read is checked. File access can reuse these same openers.
 */
import type { WorkshopAccess } from '@contract/workshop';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { outcome, refuse } from '../../failure';
import type { MayRead } from '../../file-access';
import type { Module } from '../../records/courses';
import {
  ASSESSMENT,
  CLOSED,
  type OpenWorkshop,
  SUBMISSION,
  type StoredWorkshopAssessment,
  type StoredWorkshopSubmission,
} from './records';

export function openWorkshop(visitor: Visitor, instance: number): OpenWorkshop {
  return readWorkshop(visitor, openActivity(visitor, 'workshop', instance));
}

/** For whoever has been let in. */
export function readWorkshop(visitor: Visitor, module: Module): OpenWorkshop {
  const { settings } = visitor.site.records.workshops.find(({ instance }) => instance === module.instance)!;
  // The settings are spread into a new object: replacing a stored setting later does not show
  // here, and assigning one here does not reach the records.
  return { ...settings, instance: module.instance, visitor, module };
}

export function isTeacher({ visitor, module }: OpenWorkshop): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

export function accessOf(workshop: OpenWorkshop): WorkshopAccess {
  const teaches = isTeacher(workshop);
  const learns = roleIn(workshop.visitor, workshop.module.courseid) === 'student';
  // A visitor who is no student can still assess when something is allocated to them. Students
  // count as assessing in every phase, but assessingallowed needs phase 30 as well.
  const assesses = learns || allocatedTo(workshop, workshop.visitor.account.id).length > 0;
  return {
    canviewallsubmissions: teaches,
    canallocate: teaches,
    canoverridegrades: teaches,
    canpublishsubmissions: teaches,
    canSubmit: learns,
    canAssess: assesses,
    assessingallowed: assesses && workshop.phase === ASSESSMENT,
    creatingsubmissionallowed: learns && workshop.phase === SUBMISSION,
    modifyingsubmissionallowed: learns && workshop.phase === SUBMISSION,
  };
}

export function submissionsTo({ instance, visitor }: OpenWorkshop): StoredWorkshopSubmission[] {
  return visitor.site.records.workshopSubmissions.filter((submission) => submission.instance === instance);
}

export function assessmentsIn(workshop: OpenWorkshop): StoredWorkshopAssessment[] {
  // Assessments carry no workshop of their own, so they are found through the submissions.
  const ids = submissionsTo(workshop).map(({ id }) => id);
  return workshop.visitor.site.records.workshopAssessments.filter(({ submissionid }) => ids.includes(submissionid));
}

/** What the user has to assess. Nobody sees the work of others before it is complete. */
export function allocatedTo(workshop: OpenWorkshop, userid: number): StoredWorkshopAssessment[] {
  // Pairs may exist in phase 20 already, since teachers can allocate early; this keeps them hidden
  // until 30. From then on they stay visible, also when the workshop is closed.
  return workshop.phase < ASSESSMENT ? [] : assessmentsIn(workshop).filter(({ reviewerid }) => reviewerid === userid);
}

export function ownSubmission(workshop: OpenWorkshop): StoredWorkshopSubmission | undefined {
  return submissionsTo(workshop).find(({ userid }) => userid === workshop.visitor.account.id);
}

/** The submission with its workshop, for those who may read it. */
export function openSubmission(visitor: Visitor, submissionid: number): [OpenWorkshop, StoredWorkshopSubmission] {
  const submission = visitor.site.records.workshopSubmissions.find(({ id }) => id === submissionid);
  if (!submission) {
    refuse('notfound', 'This submission is not there any more.');
  }
  const workshop = openWorkshop(visitor, submission.instance);
  if (!mayReadSubmission(workshop, submission)) {
    refuse('nopermission', 'You may not see this submission.');
  }
  return [workshop, submission];
}

/** The same with an assessment. */
export function openAssessment(visitor: Visitor, assessmentid: number): [OpenWorkshop, StoredWorkshopAssessment] {
  const { workshopAssessments, workshopSubmissions } = visitor.site.records;
  const assessment = workshopAssessments.find(({ id }) => id === assessmentid);
  // If the assessment was not found, this compares ids with undefined and finds nothing, so the
  // one check below covers both.
  const submission = workshopSubmissions.find(({ id }) => id === assessment?.submissionid);
  if (!assessment || !submission) {
    refuse('notfound', 'This assessment is not there any more.');
  }
  const workshop = openWorkshop(visitor, submission.instance);
  if (!mayReadAssessment(workshop, assessment)) {
    refuse('nopermission', 'You may not see this assessment.');
  }
  return [workshop, assessment];
}

/** Whoever may open an item reads its files. */
export function readersOf(open: (visitor: Visitor, itemid: number) => object): MayRead {
  // Tries to open the item and takes a refusal as a no. The callback has to give an object,
  // because the in operator throws on primitive values.
  return (account, { itemid }, site) =>
    account !== undefined && itemid !== undefined && !('kind' in outcome(() => open({ site, account }, itemid)));
}

export function mayReadSubmission(
  workshop: OpenWorkshop,
  { id, userid, published }: StoredWorkshopSubmission,
): boolean {
  const reader = workshop.visitor.account.id;
  // Published work opens to other visitors only in phase 50; in phase 40 the flag has no effect
  // yet.
  return (
    userid === reader ||
    isTeacher(workshop) ||
    allocatedTo(workshop, reader).some(({ submissionid }) => submissionid === id) ||
    (published && workshop.phase === CLOSED)
  );
}

/** Authors read what was said of their work when the workshop is closed. */
export function mayReadAssessment(workshop: OpenWorkshop, { id, submissionid }: StoredWorkshopAssessment): boolean {
  // For a visitor without a submission the last comparison is undefined against a number, which is
  // false.
  return (
    isTeacher(workshop) ||
    allocatedTo(workshop, workshop.visitor.account.id).some((own) => own.id === id) ||
    (workshop.phase === CLOSED && ownSubmission(workshop)?.id === submissionid)
  );
}
