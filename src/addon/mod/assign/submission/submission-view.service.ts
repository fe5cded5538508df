import { Injectable, inject } from '@angular/core';
import { CoreGradesProvider } from '@core/grades/grades.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile } from '@core/user/user.records';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModAssignHelperProvider, type AssignOpenedSubmission } from '../assign-helper.service';
import type {
  AssignAttemptRecord,
  AssignFeedbackRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignGradeSync } from '../grading/grade-sync.service';
import type { AssignGrading, AssignOutcome } from '../grading/grading.records';
import { AddonModAssignGradings } from '../grading/gradings.service';
import { isBlind } from '../is-blind';
import { type AssignSubmissionState, readState } from './submission-state';

export type AssignMember = Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>;

/** All that the view of a submission shows. */
export interface AssignView extends AssignOpenedSubmission {
  readonly assign: AssignRecord;
  readonly lastAttempt?: AssignAttemptRecord;
  /** The attempt before this one. */
  readonly previous?: AssignSubmissionRecord;
  readonly feedback?: AssignFeedbackRecord;
  readonly grader?: AssignMember;
  readonly outcomes: readonly AssignOutcome[];
  /** For teachers, who read the submission of somebody else. */
  readonly grading?: AssignGrading;
  /** Whose submission it is. */
  readonly userId: number;
  /** Missing while the teacher may not know who it is. */
  readonly user?: AssignMember;
  readonly state: AssignSubmissionState;
  /** Names of the parts that the app cannot edit. */
  readonly unsupportedEditPlugins: readonly string[];
  /** Who still has to hand in. While identities are hidden they have no names. */
  readonly membersToSubmit: readonly (Pick<AssignMember, 'id'> & Partial<AssignMember>)[];
  /** Site HTML that the user accepts when handing in; empty when there is none. */
  readonly submissionStatement: string;
  /** Translation key. */
  readonly teamText?: string;
}

/** Of users who cannot hand in. */
const NONE: AssignSubmissionRecord = {
  id: 0,
  userid: 0,
  groupid: 0,
  timemodified: 0,
  attemptnumber: 1,
  status: 'new',
  gradingstatus: 'notgraded',
  plugins: [],
};

/** Before a teacher has given anything. */
const NO_FEEDBACK: AssignFeedbackRecord = { grade: { grader: 0 }, gradefordisplay: '', gradeddate: 0, plugins: [] };

/** Reads a submission with everything that belongs to it. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignViews {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly grades = inject(CoreGradesProvider);
  private readonly gradeSync = inject(AddonModAssignGradeSync);
  private readonly gradings = inject(AddonModAssignGradings);
  private readonly helper = inject(AddonModAssignHelperProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly users = inject(CoreUserProvider);

  /** @param submitId whose submission a teacher reads; missing for the user's own */
  async read(courseId: number, moduleId: number, siteId: string, submitId?: number): Promise<AssignView> {
    const userId = submitId ?? (await this.sites.getSite(siteId)).getUserId();
    const assign = await this.assignments.getAssignment(courseId, moduleId, siteId);
    if (submitId) {
      // A grade that waits may have arrived, or be refused.
      await this.gradeSync.syncStoredOf(assign, submitId, siteId).catch(() => undefined);
      // Nobody grades what the learner has replaced meanwhile, or replaces a colleague's grade unseen.
      await Promise.all([
        this.assignments.invalidateSubmissionStatusData(assign.id, submitId, siteId),
        this.grades.invalidateUserGrades(courseId, submitId, siteId),
      ]);
    }
    const status = await this.assignments.getSubmissionStatus(assign.id, submitId, siteId);
    const { lastattempt: lastAttempt, previousattempts } = status;
    const submission = this.assignments.getSubmissionObjectFromAttempt(assign, lastAttempt) ?? NONE;
    const opened = submitId
      ? { submission, hasDraft: false }
      : await this.helper.openSubmission(assign, submission, siteId);
    const grading = submitId ? await this.gradings.getGrading(assign, submission, status, submitId, siteId) : undefined;
    const feedback = grading ? replaceComment(status.feedback ?? NO_FEEDBACK, grading) : status.feedback;
    const getUser = (id: number) => this.findUser(id, courseId, siteId);
    const missing = lastAttempt?.submissiongroupmemberswhoneedtosubmit ?? [];
    const [user, grader, outcomes, unsupportedEditPlugins, ...membersToSubmit] = await Promise.all([
      submitId && isBlind(assign) ? undefined : getUser(userId),
      feedback?.grade.grader ? getUser(feedback.grade.grader) : undefined,
      this.gradings.getOutcomes(assign, userId, siteId),
      this.helper.getUnsupportedEditPlugins(opened.submission.plugins),
      ...missing.map(async (id) => (isBlind(assign) ? { id } : ((await getUser(id)) ?? { id }))),
    ]);
    return {
      ...opened,
      assign,
      lastAttempt,
      feedback,
      userId,
      user,
      grader,
      outcomes,
      grading,
      unsupportedEditPlugins,
      membersToSubmit,
      previous: previousattempts.at(-1),
      state: {
        ...readState(assign, lastAttempt, opened, this.clock.timestamp(siteId)),
        ...(submitId && { canEdit: false, canSubmit: false }),
      },
      submissionStatement: (assign.submissiondrafts && assign.submissionstatement) || '',
      teamText: getTeamText(assign, lastAttempt),
    };
  }

  /** The next reading asks the site for everything. */
  async invalidate(courseId: number, view: AssignView | undefined, siteId: string): Promise<void> {
    await Promise.all([
      this.assignments.invalidateAssignmentData(courseId, siteId),
      view && this.grades.invalidateUserGrades(courseId, view.userId, siteId),
      view && this.assignments.invalidateAllSubmissionData(view.assign.id, siteId),
    ]);
  }

  /** A name is no reason to show nothing. */
  private async findUser(userId: number, courseId: number, siteId: string): Promise<AssignMember | undefined> {
    try {
      return await this.users.getProfile(userId, courseId, true, siteId);
    } catch {
      return undefined;
    }
  }
}

/** The comment as it was saved last, on the site or on this device. */
function replaceComment(feedback: AssignFeedbackRecord, { saved, isWaiting }: AssignGrading): AssignFeedbackRecord {
  const written = saved.plugindata?.assignfeedbackcomments_editor;
  const plugins = feedback.plugins.map((plugin) =>
    written && plugin.type === 'comments'
      ? { ...plugin, editorfields: [{ name: 'comments', ...written }], isWaiting }
      : plugin,
  );
  return { ...feedback, plugins };
}

function getTeamText(
  { teamsubmission, preventsubmissionnotingroup }: AssignRecord,
  attempt?: AssignAttemptRecord,
): string | undefined {
  if (!teamsubmission || !attempt || attempt.submissiongroup) {
    return undefined;
  }
  if (!preventsubmissionnotingroup) {
    return 'addon.mod_assign.defaultteam';
  }
  return attempt.usergroups.length ? 'addon.mod_assign.multipleteams' : 'addon.mod_assign.noteam';
}
