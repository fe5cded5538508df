/*
 * Answers the web service calls about assignments and gives the site what else it needs of them:
 * who may read which files, what is graded, what has changed and what is due. Each answer written
 * out here for a single assignment id opens that assignment first. The opened object carries the
 * visitor, the module and the settings, so the helpers can judge role and ownership from it alone.
 * Role checks come before any data is described, and results are built from the site's records on
 * each call.
 */
import { html, raw } from 'hono/html';
import { z } from 'zod';
import { activitiesIn, logsViews } from '../../activities';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { id, text } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import { describeAttempt, describeSubmission } from './describe';
import { describeFeedback, gradedItemsOf, lastChangeOfTeam } from './feedback';
import { filesOf, readersOfGrades, readersOfSubmissions } from './files';
import { saveGrade } from './grade';
import { blindIdOf, describeParticipants, isBlind, lastSubmissions, summarise } from './participants';
import { ANNOTATED, ATTACHED, type AssignmentRecords, RECORDED, RETURNED, SUBMITTED } from './records';
import { attemptsOf, isTeacher, learnersOf, openAssignment, readAssignment, requireTeacher, rightsOf } from './rights';
import { seedAssignments } from './seed';
import { saveSubmission, submitDraft } from './submit';

/**
 * Strict: a key besides these two fails the parse. That also holds for each field that reaches
 * save_submission through its catchall.
 */
const editorText = z.strictObject({ text, format: id });

export const assignFeature: KeepingFeature<AssignmentRecords> = {
  functions: {
    mod_assign_get_assignments_by_courses: {
      params: { courseids: z.array(id) },
      // The settings are spread last and would win over an equal key. The Settings type leaves out
      // the keys of the activity, cmid and introattachments, so none should meet.
      answer: ({ courseids }, call) => ({
        assignments: activitiesIn(call, 'assign', courseids).map(([{ coursemodule: cmid, ...activity }, module]) => {
          // Each module of this type needs a record with its instance. Without one, the
          // destructuring throws and the whole list fails, not just this entry.
          const { settings } = call.site.records.assignments.find(({ instance }) => instance === module.instance)!;
          const introattachments = filesOf({ module, visitor: call }, ATTACHED);
          return { ...activity, cmid, introattachments, ...settings };
        }),
      }),
    },

    mod_assign_get_submissions: {
      params: { assignmentid: id },
      answer({ assignmentid }, call) {
        const assignment = openAssignment(call, assignmentid);
        // A learner gets an empty list and a flag here, not a refusal as from the participants, so
        // a client can ask without knowing the role.
        if (!isTeacher(assignment)) {
          return { canviewsubmissions: false, submissions: [] };
        }
        return { canviewsubmissions: true, submissions: lastSubmissions(assignment) };
      },
    },

    mod_assign_get_participants: {
      params: { assignmentid: id },
      answer({ assignmentid }, call) {
        const assignment = openAssignment(call, assignmentid);
        requireTeacher(assignment);
        return { participants: describeParticipants(assignment) };
      },
    },

    mod_assign_get_user_mappings: {
      params: { assignmentid: id },
      answer({ assignmentid }, call) {
        const assignment = openAssignment(call, assignmentid);
        requireTeacher(assignment);
        // Numbers are handed out only while learners are hidden. Once the identities are revealed,
        // the list is empty.
        const userids = isBlind(assignment) ? learnersOf(assignment) : [];
        // User 3 in assignment 2 gets (3 * 7919 + 2 * 4507) % 9973 + 1 = 2853. The number is
        // computed, not stored, so it stays the same from call to call.
        return { mappings: userids.map((userid) => ({ userid, blindid: blindIdOf(assignment, userid) })) };
      },
    },

    mod_assign_get_submission_status: {
      params: { assignmentid: id, userid: id.optional() },
      answer({ assignmentid, userid = 0 }, call) {
        const assignment = openAssignment(call, assignmentid);
        // A missing userid has become 0, and 0 stands for the caller.
        const owner = userid || call.account.id;
        // This compares users, not teams: a learner who asks by the id of a team mate is refused,
        // although both share the submission.
        if (owner !== call.account.id && !isTeacher(assignment)) {
          refuse('nopermission', 'You may see your own work only.');
        }
        // A teacher has no work of their own, so asking about oneself gives the counts of the
        // class. With the id of a learner, the teacher goes on to the answer below.
        if (isTeacher(assignment) && owner === call.account.id) {
          return { previousattempts: [], gradingsummary: summarise(assignment) };
        }
        // The last attempt is left out because lastattempt describes it. Of attempts 1, 2 and 3,
        // this keeps 1 and 2; of one or none, nothing.
        const earlier = attemptsOf(assignment, owner).slice(0, -1);
        return {
          lastattempt: describeAttempt(assignment, owner),
          previousattempts: earlier.map((attempt) => describeSubmission(assignment, owner, attempt)),
          feedback: describeFeedback(assignment, owner),
        };
      },
    },

    mod_assign_save_submission: {
      params: {
        assignmentid: id,
        plugindata: z.object({ files_filemanager: id.optional() }).catchall(editorText),
        submissionstatement: z.boolean(),
        known: id.optional(),
      },
      answer({ assignmentid, ...saved }, call) {
        // Opening comes first, so nothing is saved for a visitor whom openAssignment turns away.
        const { status, timemodified } = saveSubmission(openAssignment(call, assignmentid), saved);
        return { status, timemodified };
      },
    },

    mod_assign_submit_submission: {
      params: { assignmentid: id, submissionstatement: z.boolean(), known: id.optional() },
      answer({ assignmentid, ...submitted }, call) {
        const { timemodified } = submitDraft(openAssignment(call, assignmentid), submitted);
        return { status: true, timemodified };
      },
    },

    mod_assign_save_grade: {
      params: {
        assignmentid: id,
        userid: id,
        grade: z.number().optional(),
        addattempt: z.boolean(),
        applytoall: z.boolean(),
        outcomes: z.record(z.string().regex(/^\d+$/), id),
        plugindata: z.strictObject({ assignfeedbackcomments_editor: editorText.optional() }),
        known: id.optional(),
      },
      answer({ assignmentid, ...given }, call) {
        const assignment = openAssignment(call, assignmentid);
        saveGrade(assignment, given);
        // Looked up after saving, since the time has to be read from the records as they are now.
        return { status: true, timemodified: lastChangeOfTeam(assignment, given.userid) };
      },
    },

    mod_assign_log_view: logsViews('assign', 'assignmentid'),
  },

  files: {
    [nameOf(ATTACHED)]: learners,
    [nameOf(SUBMITTED)]: readersOfSubmissions,
    [nameOf(RETURNED)]: readersOfGrades,
    [nameOf(ANNOTATED)]: readersOfGrades,
    [nameOf(RECORDED)]: readersOfSubmissions,
  },

  grades: { assign: gradedItemsOf },

  changes: {
    assign(visitor, { instance }, since) {
      const assignment = openAssignment(visitor, instance);
      const userid = visitor.account.id;
      // Without feedback, or without a date in it, the date is 0 and no grade is reported for a
      // since of 0 or later.
      const { gradeddate = 0 } = describeFeedback(assignment, userid) ?? {};
      // All attempts count, and in a team those are shared, so the work of one member is news for
      // the others. A change at exactly since is not reported: with since 1000, 1000 is old and
      // 1001 is new.
      const isChanged = attemptsOf(assignment, userid).some(({ timemodified }) => timemodified > since);
      return [...(isChanged ? ['submissions'] : []), ...(gradeddate > since ? ['grades'] : [])];
    },
  },

  pages: {
    assign(visitor, { instance }) {
      const assignment = openAssignment(visitor, instance);
      // Only the latest attempt is shown. A reopened one without text gives an empty page, even if
      // an earlier attempt had some.
      const { texts = {} } = attemptsOf(assignment, visitor.account.id).at(-1) ?? {};
      return html`${raw(texts['onlinetext'] ?? '')}`;
    },
  },

  tasks: {
    assign(visitor, module) {
      const assignment = readAssignment(visitor, module);
      const { duedate } = assignment;
      const { extensionduedate } = rightsOf(assignment, visitor.account.id);
      const last = attemptsOf(assignment, visitor.account.id).at(-1);
      // In a team, the submission can still be a draft while others have to hand in. Whoever is
      // among the submitters is done already.
      const isDone = last?.status === 'submitted' || last?.submitters.includes(visitor.account.id) === true;
      // A due date of 0 means there is none, and so no task. An extension only ever moves the time
      // back: due 100 with extension 150 gives 150, with extension 0 it stays 100.
      return duedate ? { time: Math.max(duedate, extensionduedate), isDone, action: 'Hand in' } : undefined;
    },
  },

  dates: {
    // There is no visitor here, so this is the date for the whole course, without extensions.
    assign(site, { instance }) {
      const { duedate } = site.records.assignments.find((assignment) => assignment.instance === instance)!.settings;
      return [{ type: 'due', time: duedate }];
    },
  },

  seed: seedAssignments,
};

/**
 * Has to be a function declaration: the object above calls it while the module loads, when a const
 * would not be initialised yet.
 */
function nameOf({ component, area }: { component: string; area: string }): string {
  return `${component}/${area}`;
}
