import { Injectable, inject } from '@angular/core';
import type { UnixSeconds } from '@contract/common';
import type { WorkshopAssessmentForm, WorkshopFunctions, WorkshopSubmission } from '@contract/workshop';
import { findActivity } from '@core/course/find-activity';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopOfflineAssessment,
  AddonModWorkshopOfflineEvaluation,
  AddonModWorkshopOfflineSubmission,
  AddonModWorkshopPhase,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionChangedData,
} from './workshop.records';

type Answer<Name extends keyof WorkshopFunctions> = WorkshopFunctions[Name]['answer'];

/** What the site told of workshops gets old together. */
const CACHE = { cacheKey: 'AddonModWorkshop#' };
/** Rows of the report. */
const PAGE_SIZE = 10;

/** Workshops on the site: their phases, and what was handed in. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopProvider {
  static readonly COMPONENT = 'AddonModWorkshop';
  static readonly PHASE_SETUP = 10;
  static readonly PHASE_SUBMISSION = 20;
  static readonly PHASE_ASSESSMENT = 30;
  static readonly PHASE_EVALUATION = 40;
  static readonly PHASE_CLOSED = 50;
  static readonly SUBMISSION_CHANGED: CoreEventName<AddonModWorkshopSubmissionChangedData> =
    'addon_mod_workshop_submission_changed';
  static readonly ASSESSMENT_SAVED: CoreEventName<AddonModWorkshopSubmissionChangedData> =
    'addon_mod_workshop_assessment_saved';
  static readonly ASSESSMENT_INVALIDATED = 'addon_mod_workshop_assessment_invalidated';

  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);

  async getWorkshop(courseId: number, moduleId: number, siteId?: string): Promise<AddonModWorkshopRecord> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const { workshops } = await site.readShared('mod_workshop_get_workshops_by_courses', args, CACHE);
    return findActivity(workshops, ({ cmid }) => cmid === moduleId);
  }

  async getAccess(workshopid: number, siteId?: string): Promise<AddonModWorkshopAccessInfo> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_workshop_get_access', { workshopid }, CACHE);
  }

  /** In the order in which the workshop goes through them. */
  async getPhases(workshopid: number, siteId?: string): Promise<AddonModWorkshopPhase[]> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('mod_workshop_get_phases', { workshopid }, CACHE)).phases;
  }

  /** The user's own one, when there is any. */
  async getUserSubmission(workshopid: number, siteId?: string): Promise<WorkshopSubmission | undefined> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('mod_workshop_get_user_submission', { workshopid }, CACHE)).submission;
  }

  async getSubmission(submissionid: number, siteId?: string): Promise<WorkshopSubmission> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_workshop_get_submission', { submissionid }, CACHE);
  }

  /** What the user is to assess. */
  async getReviewerAssessments(
    workshopid: number,
    siteId?: string,
  ): Promise<Answer<'mod_workshop_get_reviewer_assessments'>['assessments']> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('mod_workshop_get_reviewer_assessments', { workshopid }, CACHE)).assessments;
  }

  async getAssessment(assessmentid: number, siteId?: string): Promise<AddonModWorkshopAssessmentRecord> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_workshop_get_assessment', { assessmentid }, CACHE);
  }

  /** The criteria, and what was answered to them. */
  async getAssessmentForm(assessmentid: number, siteId?: string): Promise<WorkshopAssessmentForm> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_workshop_get_assessment_form', { assessmentid }, CACHE);
  }

  async getUserGrades(workshopid: number, siteId?: string): Promise<Answer<'mod_workshop_get_user_grades'>> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_workshop_get_user_grades', { workshopid }, CACHE);
  }

  async getPublishedSubmissions(workshopid: number, siteId?: string): Promise<WorkshopSubmission[]> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('mod_workshop_get_published_submissions', { workshopid }, CACHE)).submissions;
  }

  /** What everybody has handed in, for teachers. Pages count from 0. */
  async getGradesReport(
    workshopid: number,
    groupid: number,
    page: number,
    siteId?: string,
  ): Promise<{ submissions: WorkshopSubmission[]; hasNextPage: boolean }> {
    const site = await this.sites.getSite(siteId);
    const args = { workshopid, groupid, page, perpage: PAGE_SIZE };
    const { submissions, total } = await site.read('mod_workshop_get_grades_report', args, CACHE);
    return { submissions, hasNextPage: (page + 1) * PAGE_SIZE < total };
  }

  /** Answers when the site has changed the submission; 0 once there is none. */
  async sendSubmission(
    { workshopid, title, content, attachments, onlinefiles, deleting, known }: AddonModWorkshopOfflineSubmission,
    siteId: string,
    callid: string,
  ): Promise<UnixSeconds> {
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: CACHE.cacheKey };
    const submission = await this.findOwn(workshopid, siteId);
    const submissionid = submission?.id;
    if (deleting) {
      await (submissionid && site.write('mod_workshop_delete_submission', { submissionid, known }, options));
      return 0;
    }
    if (attachments === null && submission?.title === title && submission.content === content) {
      // Nothing was changed in the end, as when a deletion was taken back.
      return submission.timemodified;
    }
    const lost = attachments === null && !submission && onlinefiles?.length ? onlinefiles : undefined;
    const attachmentsid = lost ? await this.restoreFiles(lost, siteId) : attachments;
    const written = { title: title!, content: content!, ...(typeof attachmentsid === 'number' && { attachmentsid }) };
    const { timemodified } = await (submissionid
      ? site.write('mod_workshop_update_submission', { submissionid, ...written, known }, options)
      : site.write('mod_workshop_add_submission', { workshopid, ...written }, options));
    return timemodified;
  }

  /** Answers when the site has changed the assessment. */
  async sendAssessment(
    { assessmentid, data, feedbackauthor, attachments, weight, known }: AddonModWorkshopOfflineAssessment,
    siteId: string,
    callid: string,
  ): Promise<UnixSeconds> {
    const site = await this.sites.getSite(siteId);
    const files = typeof attachments === 'number' && { attachmentsid: attachments };
    // Of what was only typed, the site says what is missing.
    const written = { data: data ?? {}, feedbackauthor, ...(weight !== null && { weight }) };
    const args = { assessmentid, ...written, ...files, known };
    const options = { callid, outdates: CACHE.cacheKey };
    return (await site.write('mod_workshop_save_assessment', args, options)).timemodified;
  }

  /** Answers when the site has changed the submission or the assessment. */
  async sendEvaluation(
    { kind, itemid, text, grade, published, weight, known }: AddonModWorkshopOfflineEvaluation,
    siteId: string,
    callid: string,
  ): Promise<UnixSeconds> {
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: CACHE.cacheKey };
    const written = { text, grade, known };
    const { timemodified } = await (kind === 'submission'
      ? site.write('mod_workshop_save_submission_evaluation', { submissionid: itemid, published, ...written }, options)
      : site.write('mod_workshop_save_assessment_evaluation', { assessmentid: itemid, weight, ...written }, options));
    return timemodified;
  }

  /** The next reading asks the site for all that belongs to workshops. */
  async invalidateContent(siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(CACHE.cacheKey);
  }

  async logView(workshopid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_workshop_log_view', { workshopid });
  }

  /** Of files that the site has deleted with their submission, the device may have copies. */
  private async restoreFiles(files: readonly CoreFileEntry[], siteId: string): Promise<number> {
    try {
      return await this.uploader.uploadFiles(files, siteId);
    } catch (error) {
      throw CoreError.hasCode(error, 'notfound')
        ? new CoreError('refused', this.lang.instant('addon.mod_workshop.submissiongone'), 'notfound')
        : error;
    }
  }

  /** An earlier try, or another device, may have made one that this device does not know. */
  private async findOwn(workshopId: number, siteId: string): Promise<WorkshopSubmission | undefined> {
    const site = await this.sites.getSite(siteId);
    await this.invalidateContent(siteId);
    return site.requireNewAnswers(() => this.getUserSubmission(workshopId, siteId));
  }
}
