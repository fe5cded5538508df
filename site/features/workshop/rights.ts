import type { WorkshopAccess } from '@contract/workshop';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { type MayRead, learners } from '../../file-access';
import { moduleContext } from '../../files';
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
  return { ...settings, instance: module.instance, visitor, module };
}

export function isTeacher({ visitor, module }: OpenWorkshop): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

export function accessOf(workshop: OpenWorkshop): WorkshopAccess {
  const teaches = isTeacher(workshop);
  const learns = roleIn(workshop.visitor, workshop.module.courseid) === 'student';
  return {
    canviewallsubmissions: teaches,
    canallocate: teaches,
    canoverridegrades: teaches,
    canpublishsubmissions: teaches,
    canSubmit: learns,
    canAssess: learns,
    assessingallowed: learns && workshop.phase === ASSESSMENT,
    creatingsubmissionallowed: learns && workshop.phase === SUBMISSION,
    modifyingsubmissionallowed: learns && workshop.phase === SUBMISSION,
  };
}

export function submissionsTo({ instance, visitor }: OpenWorkshop): StoredWorkshopSubmission[] {
  return visitor.site.records.workshopSubmissions.filter((submission) => submission.instance === instance);
}

export function assessmentsIn(workshop: OpenWorkshop): StoredWorkshopAssessment[] {
  const ids = submissionsTo(workshop).map(({ id }) => id);
  return workshop.visitor.site.records.workshopAssessments.filter(({ submissionid }) => ids.includes(submissionid));
}

/** What the user has to assess. Nobody sees the work of others before it is complete. */
export function allocatedTo(workshop: OpenWorkshop, userid: number): StoredWorkshopAssessment[] {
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

/** Whoever may read the submission reads its files. */
export const readersOfSubmissions: MayRead = (account, file, site) => {
  const submission = site.records.workshopSubmissions.find(({ id }) => id === file.itemid);
  if (!account || !submission || !learners(account, file, site)) {
    return false;
  }
  const module = site.records.modules.find(({ id }) => moduleContext(id) === file.contextid)!;
  return mayReadSubmission(readWorkshop({ site, account }, module), submission);
};

function mayReadSubmission(workshop: OpenWorkshop, { id, userid, published }: StoredWorkshopSubmission): boolean {
  const reader = workshop.visitor.account.id;
  return (
    userid === reader ||
    isTeacher(workshop) ||
    allocatedTo(workshop, reader).some(({ submissionid }) => submissionid === id) ||
    (published && workshop.phase === CLOSED)
  );
}
