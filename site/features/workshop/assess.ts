/*
 * Takes a filled-in form from the reviewer it belongs to and stores the answers, the remark to the
 * author with its files, and the grade worked out from them. Rights, phase, version and answers
 * are checked first, so a refused form changes nothing. The stored record is then changed in place
 * and returned.
 */
import type { SiteArgs } from '@contract/functions';
import type { Visitor } from '../../course-access';
import { refuse } from '../../failure';
import { moduleContext } from '../../files';
import { isBlank } from '../../is-blank';
import { saveDraft } from '../../uploads';
import { nextVersion, refuseUnseen } from '../../versions';
import { criteriaOf, readAnswers, storeAnswers } from './form';
import { gradeOfAnswers } from './grading';
import { RETURNED, type StoredWorkshopAssessment } from './records';
import { accessOf, openAssessment } from './rights';

const REQUIRED = 2;

export function saveAssessment(
  visitor: Visitor,
  { assessmentid, data, feedbackauthor, attachmentsid, weight, known }: SiteArgs<'mod_workshop_save_assessment'>,
): StoredWorkshopAssessment & { grade: number } {
  const { site, account } = visitor;
  const [workshop, assessment] = openAssessment(visitor, assessmentid);
  const { assessingallowed, canallocate } = accessOf(workshop);
  if (assessment.reviewerid !== account.id) {
    refuse('nopermission', 'Somebody else assesses this.');
  }
  if (!assessingallowed) {
    refuse('notopen', 'This workshop takes no assessments at the moment.');
  }
  // Compared with assessed, not timemodified: a teacher's evaluation renews timemodified alone, so
  // it does not block a reviewer who still has the form open.
  refuseUnseen(visitor, assessment.assessed, known);
  const criteria = criteriaOf(workshop);
  if (!criteria.length) {
    refuse('invalidvalue', 'The form of this workshop can only be filled in on the site.');
  }
  const answers = readAnswers(workshop, data);
  if (workshop.overallfeedbackmode === REQUIRED && isBlank(feedbackauthor)) {
    refuse('invalidvalue', 'Please write something to the author, too.');
  }
  if (attachmentsid !== undefined) {
    const place = { contextid: moduleContext(workshop.module.id), ...RETURNED, itemid: assessmentid };
    const limits = { files: workshop.overallfeedbackfiles, bytes: workshop.overallfeedbackmaxbytes };
    // Comes before the answers are stored, because too many files are refused here and a refused
    // save has to leave the old answers.
    saveDraft(site, account, attachmentsid, place, limits);
  }
  storeAnswers(site.records, assessmentid, answers);
  const timemodified = nextVersion(visitor, assessment.timemodified);
  // Both times get the same new version. A weight from somebody who may not allocate is dropped
  // without a refusal: 9 sent against a stored 3 leaves 3.
  return Object.assign(assessment, {
    grade: gradeOfAnswers(workshop, criteria, answers),
    feedbackauthor: workshop.overallfeedbackmode ? feedbackauthor : '',
    weight: canallocate && weight !== undefined ? weight : assessment.weight,
    timemodified,
    assessed: timemodified,
  });
}
