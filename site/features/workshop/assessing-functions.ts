/*
 * Ties the site functions for assessing to their parameters and to the code that answers them. The
 * handlers stay thin: they open the workshop or assessment in the name of the caller, or leave
 * that to the saving code, and shape the answer. Those that save hand back the new version, which
 * the caller can send as known the next time.
 */
import { z } from 'zod';
import { type SiteHandlers, id, text } from '../../functions/define';
import { saveAssessment } from './assess';
import { describeAssessment, describeSubmission } from './describe';
import { evaluateAssessment, evaluateSubmission } from './evaluate';
import { describeForm } from './form';
import { allocatedTo, openAssessment, openWorkshop, submissionsTo } from './rights';

/**
 * The grade is text because an empty one has a meaning of its own: it withdraws the teacher's
 * grade, while '0' gives one.
 */
const evaluation = { text, grade: text, known: id.optional() };

/** What reviewers do, and the teacher after them. */
export const assessingFunctions: SiteHandlers = {
  mod_workshop_get_reviewer_assessments: {
    params: { workshopid: id },
    answer({ workshopid }, call) {
      const workshop = openWorkshop(call, workshopid);
      // Indexed by id once, so that no assessment needs a search of its own. The lookup below
      // relies on each allocated assessment belonging to a submission in this list.
      const submissions = new Map(submissionsTo(workshop).map((submission) => [submission.id, submission]));
      const assessments = allocatedTo(workshop, call.account.id).map((assessment) => ({
        ...describeAssessment(workshop, assessment),
        submission: describeSubmission(workshop, submissions.get(assessment.submissionid)!),
      }));
      return { assessments };
    },
  },

  mod_workshop_get_assessment: {
    params: { assessmentid: id },
    answer: ({ assessmentid }, call) => describeAssessment(...openAssessment(call, assessmentid)),
  },

  mod_workshop_get_assessment_form: {
    params: { assessmentid: id },
    answer: ({ assessmentid }, call) => describeForm(...openAssessment(call, assessmentid)),
  },

  mod_workshop_save_assessment: {
    params: {
      assessmentid: id,
      data: z.record(text, z.union([text, z.number()])),
      feedbackauthor: text,
      attachmentsid: id.optional(),
      weight: id.optional(),
      known: id.optional(),
    },
    answer(args, call) {
      // The stored record also holds what the teacher noted about the reviewer, so no more than
      // these two fields go out.
      const { grade, timemodified } = saveAssessment(call, args);
      return { grade, timemodified };
    },
  },

  mod_workshop_save_assessment_evaluation: {
    params: { assessmentid: id, weight: id, ...evaluation },
    answer: (args, call) => ({ status: true, timemodified: evaluateAssessment(call, args) }),
  },

  mod_workshop_save_submission_evaluation: {
    params: { submissionid: id, published: z.boolean(), ...evaluation },
    answer: (args, call) => ({ status: true, timemodified: evaluateSubmission(call, args) }),
  },
};
