/*
 * Turns stored submissions and assessments into what the reader who opened the workshop may know
 * of them. Each description works out from role, phase and authorship whether the reader is
 * entitled, and otherwise leaves grades out or puts neutral values in their place. Submissions
 * list their assessments by way of the description of an assessment, so the same rules hold there.
 */
import type { SiteFile } from '@contract/common';
import type { WorkshopAssessment, WorkshopListedAssessment, WorkshopSubmission } from '@contract/workshop';
import { fileRecord, moduleContext } from '../../files';
import { liesIn } from '../../uploads';
import { gradeOfAssessing, gradeOfWork, isAssessed } from './grading';
import {
  ASSESSMENT,
  ATTACHED,
  CLOSED,
  type OpenWorkshop,
  RETURNED,
  type StoredWorkshopAssessment,
  type StoredWorkshopSubmission,
} from './records';
import { assessmentsIn, isTeacher } from './rights';

/** Learners see grades, and who assessed them, when the workshop is closed. Their own assessments they always see. */
export function describeSubmission(workshop: OpenWorkshop, submission: StoredWorkshopSubmission): WorkshopSubmission {
  const {
    id,
    userid,
    title,
    text: content,
    timemodified,
    gradeddate,
    published,
    gradeover,
    gradeoverby,
    feedbackauthor,
  } = submission;
  const reader = workshop.visitor.account.id;
  // A teacher sees results from the assessment phase on, an author when the workshop is closed.
  // Somebody else who reads a published submission gets no grades even then.
  const isShown = isTeacher(workshop) ? workshop.phase >= ASSESSMENT : userid === reader && workshop.phase === CLOSED;
  const all = assessmentsIn(workshop);
  // Kept unfiltered, because the grade of the work comes from all assessments it received.
  const received = all.filter(({ submissionid }) => submissionid === id);
  // Reviewers find their own assessment in the list while the others are still hidden from them.
  const reviewedby = received.filter(({ reviewerid }) => isShown || reviewerid === reader);
  // Empty unless results are shown, so its count below needs no condition of its own, unlike that
  // of reviewedby.
  const reviewerof = all.filter(({ reviewerid }) => isShown && reviewerid === userid);
  return {
    id,
    workshopid: workshop.instance,
    authorid: userid,
    title,
    content,
    attachmentfiles: filesOf(workshop, ATTACHED, id),
    timemodified,
    ...(isTeacher(workshop) && { gradeddate }),
    published,
    ...(isShown && {
      submissiongrade: gradeOfWork(received),
      submissiongradeover: gradeover,
      gradinggrade: gradeOfAssessing(reviewerof),
    }),
    feedbackauthor: isShown ? feedbackauthor : '',
    gradeoverby: isShown ? gradeoverby : 0,
    reviewedby: reviewedby.map((assessment) => listAssessment(workshop, assessment)),
    reviewedbycount: isShown ? reviewedby.filter(isAssessed).length : 0,
    reviewerof: reviewerof.map((assessment) => listAssessment(workshop, assessment)),
    reviewerofcount: reviewerof.filter(isAssessed).length,
  };
}

/** Reviewers learn how well they have assessed when the workshop is closed. */
export function describeAssessment(workshop: OpenWorkshop, assessment: StoredWorkshopAssessment): WorkshopAssessment {
  // Fields that are not named in the result, such as submissionid and assessed, stay behind here.
  // A new stored field goes out after it has been added below.
  const { id, reviewerid, grade, weight, feedbackauthor, timemodified, ...evaluation } = assessment;
  const { gradinggrade, gradinggradeover, gradinggradeoverby, feedbackreviewer } = evaluation;
  // The reviewer is meant, not the author of the work, who never gets the evaluation from here.
  const isEvaluated = isTeacher(workshop) || (workshop.phase === CLOSED && reviewerid === workshop.visitor.account.id);
  return {
    id,
    reviewerid,
    grade,
    weight,
    feedbackauthor,
    timemodified,
    ...(isEvaluated && { gradinggrade, gradinggradeover }),
    gradinggradeoverby: isEvaluated ? gradinggradeoverby : 0,
    feedbackreviewer: isEvaluated ? feedbackreviewer : '',
    feedbackattachmentfiles: filesOf(workshop, RETURNED, id),
  };
}

function listAssessment(workshop: OpenWorkshop, assessment: StoredWorkshopAssessment): WorkshopListedAssessment {
  // Renames the id and leaves the rest as described, so a list reveals no more than the assessment
  // itself.
  const { id: assessmentid, ...listed } = describeAssessment(workshop, assessment);
  return { assessmentid, ...listed };
}

/**
 * The item is a submission for ATTACHED and an assessment for RETURNED. Their ids are counted
 * apart, so area and id have to go together.
 */
function filesOf({ module, visitor: { site } }: OpenWorkshop, area: typeof ATTACHED, itemid: number): SiteFile[] {
  const place = { contextid: moduleContext(module.id), ...area, itemid };
  return site.records.files.filter((file) => liesIn(file, place)).map((file) => fileRecord(site, file));
}
