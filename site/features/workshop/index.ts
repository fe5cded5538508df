/*
 * Assembles the workshop as a feature of the site: its functions, file access, gradebook entry,
 * pages, change notices and seed. Most handlers open the workshop or submission for the caller and
 * hand it to the code that describes or changes it, so what a person may see is decided there. The
 * gradebook and the learner's own grades share one calculation at the end, which looks at neither
 * phase nor reader; its callers hold the result back until the workshop is closed.
 */
import { html } from 'hono/html';
import { listsActivities, logsViews } from '../../activities';
import { refuse } from '../../failure';
import { id, text, title } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import { assessingFunctions } from './assessing-functions';
import { describeSubmission } from './describe';
import { gradeOfAssessing, gradeOfWork } from './grading';
import { addWorkshopPages } from './pages';
import { phasesOf, titleOf } from './phases';
import { ATTACHED, CLOSED, type OpenWorkshop, RETURNED, type WorkshopRecords, lastChangeOf } from './records';
import {
  accessOf,
  assessmentsIn,
  isTeacher,
  mayReadAssessment,
  mayReadSubmission,
  openAssessment,
  openSubmission,
  openWorkshop,
  ownSubmission,
  readWorkshop,
  readersOf,
  submissionsTo,
} from './rights';
import { seedWorkshops } from './seed';
import { addSubmission, deleteSubmission, updateSubmission } from './submit';

/**
 * Shared by adding and updating, so that both accept the same content.
 */
const written = { title, content: text, attachmentsid: id.optional() };

export const workshopFeature: KeepingFeature<WorkshopRecords> = {
  functions: {
    ...assessingFunctions,

    mod_workshop_get_workshops_by_courses: listsActivities(
      'workshop',
      'workshops',
      ({ coursemodule }, call, module) => {
        const { settings } = call.site.records.workshops.find(({ instance }) => instance === module.instance)!;
        // The settings go out whole, so a field added to them reaches everybody who can list the
        // workshop.
        return { cmid: coursemodule, ...settings };
      },
    ),

    mod_workshop_get_access: {
      params: { workshopid: id },
      answer: ({ workshopid }, call) => accessOf(openWorkshop(call, workshopid)),
    },

    mod_workshop_get_phases: {
      params: { workshopid: id },
      answer: ({ workshopid }, call) => ({ phases: phasesOf(openWorkshop(call, workshopid)) }),
    },

    mod_workshop_get_user_submission: {
      params: { workshopid: id },
      answer({ workshopid }, call) {
        const workshop = openWorkshop(call, workshopid);
        const submission = ownSubmission(workshop);
        // No submission yet is an ordinary state and gives an empty answer, not a refusal.
        return submission ? { submission: describeSubmission(workshop, submission) } : {};
      },
    },

    mod_workshop_get_submission: {
      params: { submissionid: id },
      answer: ({ submissionid }, call) => describeSubmission(...openSubmission(call, submissionid)),
    },

    mod_workshop_add_submission: {
      params: { workshopid: id, ...written },
      // The rest holds just what was written; the id of the workshop is used up in opening it.
      answer({ workshopid, ...submitted }, call) {
        const { id: submissionid, timemodified } = addSubmission(openWorkshop(call, workshopid), submitted);
        return { submissionid, timemodified };
      },
    },

    mod_workshop_update_submission: {
      params: { submissionid: id, ...written, known: id.optional() },
      answer({ submissionid, known, ...submitted }, call) {
        // Gets the id and not an opened submission, because opening it and comparing known are
        // left to the update.
        const { timemodified } = updateSubmission(call, submissionid, submitted, known);
        return { submissionid, timemodified };
      },
    },

    mod_workshop_delete_submission: {
      params: { submissionid: id, known: id.optional() },
      answer({ submissionid, known }, call) {
        deleteSubmission(call, submissionid, known);
        return { status: true };
      },
    },

    mod_workshop_get_user_grades: {
      params: { workshopid: id },
      answer({ workshopid }, call) {
        const workshop = openWorkshop(call, workshopid);
        const { submission, assessing } = gradesOf(workshop, call.account.id);
        const isClosed = workshop.phase === CLOSED;
        // Compares with undefined, so a grade of 0 is written as 0 / 20. Before the workshop is
        // closed the text is empty.
        const write = (grade: number | undefined, max: number) =>
          isClosed && grade !== undefined ? `<p>${grade} / ${max}</p>` : '';
        return {
          submissionlongstrgrade: write(submission, workshop.grade),
          assessmentlongstrgrade: write(assessing, workshop.gradinggrade),
        };
      },
    },

    mod_workshop_get_published_submissions: {
      params: { workshopid: id },
      answer({ workshopid }, call) {
        const workshop = openWorkshop(call, workshopid);
        // Published is a mark the teacher may set earlier, but it takes effect when the workshop
        // is closed. Each description still leaves out the grades for readers who are not the
        // author or a teacher.
        const published = workshop.phase === CLOSED ? submissionsTo(workshop).filter((own) => own.published) : [];
        return { submissions: published.map((submission) => describeSubmission(workshop, submission)) };
      },
    },

    mod_workshop_get_grades_report: {
      params: { workshopid: id, groupid: id, page: id, perpage: id },
      answer({ workshopid, groupid, page, perpage }, call) {
        const workshop = openWorkshop(call, workshopid);
        // Checked before anything is collected, because the rows carry the work of all
        // participants.
        if (!isTeacher(workshop)) {
          refuse('nopermission', 'Only teachers see what everybody has handed in.');
        }
        const group = call.site.records.groups.find((own) => own.id === groupid);
        // Group 0 stands for everybody. The id of a group that does not exist matches nobody, so
        // the report is empty rather than complete.
        const submissions = submissionsTo(workshop).filter(({ userid }) => !groupid || group?.userids.includes(userid));
        // Pages count from 0: page 1 with 10 rows takes the places 10 to 19. The total is that of
        // the filtered list, so the caller can tell how many pages there are.
        const rows = submissions.slice(page * perpage, (page + 1) * perpage);
        return { submissions: rows.map((row) => describeSubmission(workshop, row)), total: submissions.length };
      },
    },

    mod_workshop_log_view: logsViews('workshop', 'workshopid'),
  },

  files: {
    [`${ATTACHED.component}/${ATTACHED.area}`]: readersOf(openSubmission),
    [`${RETURNED.component}/${RETURNED.area}`]: readersOf(openAssessment),
  },

  grades: {
    /** What the work was worth, and how well its author has assessed that of others. */
    workshop(site, module) {
      const { settings } = site.records.workshops.find(({ instance }) => instance === module.instance)!;
      const { grade, gradinggrade, phase } = settings;
      const gradeOf = (userid: number) => {
        // Opened in the name of the learner whose grade is asked for, so the account has to exist.
        const workshop = readWorkshop({ site, account: site.account(userid)! }, module);
        const { submission, assessing } = gradesOf(workshop, userid);
        // One of the two grades is enough, and the missing one then counts as 0. With neither
        // there is no grade at all, which is not the same as 0.
        const isGiven = phase === CLOSED && (submission ?? assessing) !== undefined;
        return isGiven ? { grade: (submission ?? 0) + (assessing ?? 0) } : undefined;
      };
      // Both parts make up one item. With 14 of 20 for the work and 3.5 of 5 for assessing, it
      // shows 17.5 of 25.
      return [{ itemNumber: 0, name: module.name, max: grade + gradinggrade, gradeOf }];
    },
  },

  addPages: addWorkshopPages,

  pages: {
    workshop: (visitor, module) => html`<p>Now: ${titleOf(readWorkshop(visitor, module))}</p>`,
  },

  changes: {
    workshop(visitor, module, since) {
      const workshop = readWorkshop(visitor, module);
      // Filtered by what the visitor may read, so that a notice does not give away that something
      // hidden has changed.
      const submissions = submissionsTo(workshop).filter((submission) => mayReadSubmission(workshop, submission));
      const assessments = assessmentsIn(workshop).filter((assessment) => mayReadAssessment(workshop, assessment));
      return [
        ...(submissions.some((submission) => lastChangeOf(submission) > since) ? ['submissions'] : []),
        ...(assessments.some(({ timemodified }) => timemodified > since) ? ['assessments'] : []),
      ];
    },
  },

  seed: seedWorkshops,
};

/**
 * Neither part is rounded or defaulted here: undefined means that there is nothing to grade yet,
 * and the callers depend on that difference.
 */
function gradesOf(workshop: OpenWorkshop, userid: number): { submission?: number; assessing?: number } {
  const submission = submissionsTo(workshop).find((own) => own.userid === userid);
  const all = assessmentsIn(workshop);
  // Without a submission this compares with undefined and finds nothing, so the grade of the work
  // stays undefined.
  const received = all.filter(({ submissionid }) => submissionid === submission?.id);
  // The teacher's grade goes first, even when it is 0. Otherwise the weighted average of the
  // assessments received counts.
  return {
    submission: submission?.gradeover ?? gradeOfWork(received),
    assessing: gradeOfAssessing(all.filter(({ reviewerid }) => reviewerid === userid)),
  };
}
