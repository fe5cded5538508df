import { Injectable, inject } from '@angular/core';
import type { AssignmentSubmissionData, AssignmentTexts } from '@contract/assignment';
import { findActivity } from '@core/course/find-activity';
import { CoreError } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type {
  AssignAttemptRecord,
  AssignOfflineGradeRecord,
  AssignOfflineSubmissionRecord,
  AssignParticipant,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
  AssignSubmissionStatusRecord,
  AssignGradeChange,
  AssignSubmissionChange,
  AssignSubmissionReading,
} from './assign.records';

const COLOURS: Readonly<Record<string, string>> = {
  draft: 'primary',
  submitted: 'success',
  reopened: 'warning',
};
const GRADING_COLOURS: Readonly<Record<string, string>> = { graded: 'success', notgraded: 'danger' };

/** Assignments and what was handed in, on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignProvider {
  static readonly COMPONENT = 'AddonModAssign';
  static readonly SUBMISSION_STATUS_NEW = 'new';
  static readonly SUBMISSION_STATUS_DRAFT = 'draft';
  static readonly SUBMISSION_STATUS_SUBMITTED = 'submitted';
  static readonly SUBMISSION_STATUS_REOPENED = 'reopened';
  /** In the place of a status: handed in, and not graded since. */
  static readonly NEED_GRADING = 'needgrading';
  static readonly UNLIMITED_ATTEMPTS = -1;
  static readonly SUBMISSION_SAVED_EVENT: CoreEventName<AssignSubmissionChange> = 'addon_mod_assign_submission_saved';
  static readonly SUBMITTED_FOR_GRADING_EVENT: CoreEventName<AssignSubmissionChange> =
    'addon_mod_assign_submitted_for_grading';
  static readonly GRADED_EVENT: CoreEventName<AssignGradeChange> = 'addon_mod_assign_graded';
  static readonly SUBMISSION_READ_EVENT: CoreEventName<AssignSubmissionReading> = 'addon_mod_assign_submission_read';

  private readonly sites = inject(CoreSitesProvider);

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('mod_assign_get_assignments_by_courses');
  }

  /** Fails when the course has none with that module. */
  async getAssignment(courseId: number, cmId: number, siteId?: string): Promise<AssignRecord> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: courseKey(courseId) };
    const args = { courseids: [courseId] };
    const { assignments } = await site.readShared('mod_assign_get_assignments_by_courses', args, options);
    return findActivity(assignments, ({ cmid }) => cmid === cmId);
  }

  /** `canviewsubmissions` is false for learners, who get none. */
  async getSubmissions(
    assignmentid: number,
    siteId?: string,
  ): Promise<{ canviewsubmissions: boolean; submissions: AssignSubmissionRecord[] }> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_assign_get_submissions', { assignmentid }, { cacheKey: `${assignmentKey(assignmentid)}all` });
  }

  /** Fails when the user may not see who takes part. While identities are hidden they come without names. */
  async getParticipants(assignmentid: number, siteId?: string): Promise<AssignParticipant[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${assignmentKey(assignmentid)}participants` };
    return (await site.read('mod_assign_get_participants', { assignmentid }, options)).participants;
  }

  /** The numbers under which hidden learners appear, by their ids. */
  async getAssignmentUserMappings(assignmentid: number, siteId?: string): Promise<ReadonlyMap<number, number>> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${assignmentKey(assignmentid)}mappings` };
    const { mappings } = await site.read('mod_assign_get_user_mappings', { assignmentid }, options);
    return new Map(mappings.map(({ userid, blindid }) => [userid, blindid]));
  }

  /** Without a user that of the signed-in one. */
  async getSubmissionStatus(
    assignmentid: number,
    userid?: number,
    siteId?: string,
  ): Promise<AssignSubmissionStatusRecord> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: statusKey(assignmentid, userid ?? site.getUserId()) };
    return site.read('mod_assign_get_submission_status', { assignmentid, userid }, options);
  }

  /** That of the team where teams hand in. */
  getSubmissionObjectFromAttempt(
    { teamsubmission }: AssignRecord,
    attempt?: AssignAttemptRecord,
  ): AssignSubmissionRecord | undefined {
    return teamsubmission ? attempt?.teamsubmission : attempt?.submission;
  }

  /** Whether it was handed in and not graded since. */
  needsSubmissionToBeGraded({ status, gradingstatus }: AssignSubmissionRecord): boolean {
    return status === AddonModAssignProvider.SUBMISSION_STATUS_SUBMITTED && gradingstatus !== 'graded';
  }

  getSubmissionPluginAttachments({ fileareas }: AssignPluginRecord): CoreFileEntry[] {
    return fileareas.flatMap(({ files }) => files);
  }

  /** Site HTML. */
  getSubmissionPluginText({ editorfields }: AssignPluginRecord): string {
    return editorfields[0]?.text ?? '';
  }

  /** A colour of the screen; empty for the usual one. */
  getSubmissionStatusColor(status: string): string {
    return COLOURS[status] ?? '';
  }

  getSubmissionGradingStatusColor(status: string): string {
    return GRADING_COLOURS[status] ?? '';
  }

  getSubmissionGradingStatusTranslationId(status: string): string | undefined {
    return status in GRADING_COLOURS ? `addon.mod_assign.${status}` : undefined;
  }

  /** Saves what the row holds, and hands it in when that was wished. Answers when the site has changed it. */
  async saveSubmission(row: AssignOfflineSubmissionRecord, siteId: string, callid: string): Promise<number> {
    const { assignid: assignmentid, plugindata, submitted, submissionstatement } = row;
    const site = await this.sites.getSite(siteId);
    const outdates = assignmentKey(assignmentid);
    let known = row.onlinetimemodified;
    let isDraft = true;
    if (Object.keys(plugindata).length) {
      const args = { assignmentid, plugindata: plugindata as AssignmentSubmissionData, submissionstatement, known };
      const saved = await site.write('mod_assign_save_submission', args, { callid, outdates });
      known = saved.timemodified;
      isDraft = saved.status === AddonModAssignProvider.SUBMISSION_STATUS_DRAFT;
    }
    if (submitted && isDraft) {
      const options = { callid: `${callid}-submit`, outdates };
      const args = { assignmentid, submissionstatement, known };
      const handedIn = site.write('mod_assign_submit_submission', args, options);
      known = (await handedIn.catch((error) => this.findHandedIn(error, assignmentid, siteId))).timemodified;
    }
    return known;
  }

  /** What another device, or the team, has handed in meanwhile. The error is right where there is nothing. */
  private async findHandedIn(error: unknown, assignmentid: number, siteId: string): Promise<AssignSubmissionRecord> {
    if (CoreError.hasCode(error, 'finished')) {
      const submission = latestOf(await this.getSubmissionStatus(assignmentid, undefined, siteId));
      // The work of a team may still wait for other members.
      const { SUBMISSION_STATUS_DRAFT, SUBMISSION_STATUS_SUBMITTED } = AddonModAssignProvider;
      if (submission && [SUBMISSION_STATUS_DRAFT, SUBMISSION_STATUS_SUBMITTED].includes(submission.status)) {
        return submission;
      }
    }
    throw error;
  }

  /** When the site's submission was changed, if that holds the same words as the row. */
  async findSame({ assignid, plugindata }: AssignOfflineSubmissionRecord, siteId: string): Promise<number | undefined> {
    const { plugins = [], timemodified } = latestOf(await this.getSubmissionStatus(assignid, undefined, siteId)) ?? {};
    const isWritten = Object.keys(plugindata).length > 0;
    return isWritten && this.hasTexts(plugins, '', plugindata) ? timemodified : undefined;
  }

  /** The same for the grade of a learner. That for a whole team may replace those of others. */
  async findSameGrade(
    { assignid, userid, grade, outcomes, plugindata, addattempt, applytoall }: AssignOfflineGradeRecord,
    siteId: string,
  ): Promise<number | undefined> {
    const status = await this.getSubmissionStatus(assignid, userid, siteId);
    const { grade: given, plugins = [] } = status.feedback ?? {};
    const isSame =
      (given?.grade ?? null) === grade &&
      Object.entries(outcomes ?? {}).every(([item, value]) => (given?.outcomes?.[Number(item)] ?? 0) === value) &&
      this.hasTexts(plugins, 'assignfeedback', plugindata ?? {});
    return isSame && !addattempt && !applytoall ? lastChangeOf(status) : undefined;
  }

  private hasTexts(plugins: readonly AssignPluginRecord[], prefix: string, written: object): boolean {
    const texts = new Map(plugins.map((part) => [`${prefix}${part.type}_editor`, this.getSubmissionPluginText(part)]));
    const parts = Object.entries(written as AssignmentTexts);
    return parts.every(([part, own]) => texts.has(part) && texts.get(part) === own?.text);
  }

  /** Answers when the site has changed it. */
  async submitGradingForm(row: AssignOfflineGradeRecord, siteId: string, callid: string): Promise<number> {
    const { assignid: assignmentid, userid, addattempt, applytoall, grade, outcomes, plugindata } = row;
    const site = await this.sites.getSite(siteId);
    const given = { addattempt, applytoall, outcomes: outcomes ?? {}, plugindata: plugindata ?? {} };
    const args = {
      assignmentid,
      userid,
      ...(typeof grade === 'number' && { grade }),
      ...given,
      known: row.known ?? row.timemodified,
    };
    const options = { callid, outdates: assignmentKey(assignmentid) };
    return (await site.write('mod_assign_save_grade', args, options)).timemodified;
  }

  async invalidateAssignmentData(courseId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(courseKey(courseId));
  }

  /** All that was read of submissions to the assignment, and of those who take part. */
  async invalidateAllSubmissionData(assignmentId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(assignmentKey(assignmentId));
  }

  async invalidateSubmissionStatusData(assignmentId: number, userId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(statusKey(assignmentId, userId));
  }

  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    const { id } = await this.getAssignment(courseId, cmId, siteId);
    await Promise.all([this.invalidateAssignmentData(courseId, siteId), this.invalidateAllSubmissionData(id, siteId)]);
  }

  async logView(assignmentid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_assign_log_view', { assignmentid });
  }
}

/** The latest attempt of the user, or of the team. */
export function latestOf({ lastattempt }: AssignSubmissionStatusRecord): AssignSubmissionRecord | undefined {
  return lastattempt?.teamsubmission ?? lastattempt?.submission;
}

/** When the latest attempt was changed last, or its grade. */
export function lastChangeOf(status: AssignSubmissionStatusRecord): number {
  const { feedback } = status;
  return Math.max(latestOf(status)?.timemodified ?? 0, feedback?.gradeddate ?? 0, feedback?.teamchanged ?? 0);
}

/**
 * Whether somebody else has graded meanwhile. A grade for a whole team would also replace those that other members have got
 * for themselves.
 */
export function hasOtherGrade(
  { feedback }: AssignSubmissionStatusRecord,
  { applytoall, known, timemodified }: AssignOfflineGradeRecord,
): boolean {
  const isNewer = (feedback?.gradeddate ?? 0) > (known ?? timemodified);
  return isNewer || (applytoall && (feedback?.teamdiffers ?? false));
}

function courseKey(courseId: number): string {
  return `AddonModAssign:course:${courseId}`;
}

function assignmentKey(assignmentId: number): string {
  return `AddonModAssign:${assignmentId}:`;
}

function statusKey(assignmentId: number, userId: number): string {
  return `${assignmentKey(assignmentId)}status:${userId}`;
}
