/*
 * Records the teacher's judgement on an assessment or a submission. Both ways run alike: open the
 * record, insist on a teacher, refuse if it changed unseen, read the grade, and only then write
 * everything at once. The result is the new version, to be sent as known with the next evaluation.
 */
import type { UnixSeconds } from '@contract/common';
import type { SiteArgs } from '@contract/functions';
import type { Visitor } from '../../course-access';
import { refuse } from '../../failure';
import { nextVersion, refuseUnseen } from '../../versions';
import { type OpenWorkshop, lastChangeOf } from './records';
import { isTeacher, openAssessment, openSubmission } from './rights';

/** What the teacher says to the reviewer. */
export function evaluateAssessment(
  visitor: Visitor,
  { assessmentid, text, weight, grade, known }: SiteArgs<'mod_workshop_save_assessment_evaluation'>,
): UnixSeconds {
  const [workshop, assessment] = openAssessment(visitor, assessmentid);
  requireTeacher(workshop);
  // Here timemodified counts, which a reviewer's save renews as well, so no teacher judges answers
  // that have been replaced meanwhile.
  refuseUnseen(visitor, assessment.timemodified, known);
  const gradinggradeover = readGrade(grade, workshop.gradinggrade);
  const timemodified = nextVersion(visitor, assessment.timemodified);
  // Grade is still text here, so '0' counts as given. When grade and remark are both empty, nobody
  // is named.
  const gradinggradeoverby = grade || text ? visitor.account.id : 0;
  // Leaves assessed alone; otherwise the reviewer's next save would be refused.
  Object.assign(assessment, { weight, gradinggradeover, gradinggradeoverby, feedbackreviewer: text, timemodified });
  return timemodified;
}

/** What the teacher says to the author. */
export function evaluateSubmission(
  visitor: Visitor,
  { submissionid, text, published, grade, known }: SiteArgs<'mod_workshop_save_submission_evaluation'>,
): UnixSeconds {
  const [workshop, submission] = openSubmission(visitor, submissionid);
  requireTeacher(workshop);
  refuseUnseen(visitor, lastChangeOf(submission), known);
  const gradeover = readGrade(grade, workshop.grade);
  const gradeddate = nextVersion(visitor, lastChangeOf(submission));
  const gradeoverby = grade || text ? visitor.account.id : 0;
  // Renews gradeddate and not timemodified, which remains the time of the work.
  Object.assign(submission, { published, gradeover, gradeoverby, feedbackauthor: text, gradeddate });
  return gradeddate;
}

function requireTeacher(workshop: OpenWorkshop): void {
  if (!isTeacher(workshop)) {
    refuse('nopermission', 'Only teachers evaluate.');
  }
}

/** 0 is a grade. An empty text leaves the one that was worked out. */
function readGrade(grade: string, highest: number): number | undefined {
  if (grade === '') {
    return undefined;
  }
  // Plain decimals such as 4.5 pass; a sign, an exponent or a blank gives NaN. NaN is not <=
  // anything, so it ends in the same refusal as a grade that is too high.
  const given = /^\d+(\.\d+)?$/.test(grade) ? Number(grade) : NaN;
  return given <= highest ? given : refuse('invalidvalue', `A grade lies between 0 and ${highest}.`);
}
