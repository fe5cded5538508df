import { Injectable, inject } from '@angular/core';
import { getFileName } from '@core/services/file-entries';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { type CoreFilesStep, CoreOfflineSync } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModAssignOfflineProvider } from '../assign-offline.service';
import {
  AUTO_SYNCED,
  type AssignOfflineSubmissionRecord,
  type AssignPluginData,
  type AssignRecord,
  type AssignSubmissionRecord,
  type AssignSynced,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';

/** Saves submissions and hands them in. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionSync extends CoreOfflineSync<AssignOfflineSubmissionRecord> {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly time = inject(CoreTimeUtilsProvider);
  private readonly submissions = inject(AddonModAssignOfflineProvider);

  constructor() {
    const store = inject(AddonModAssignOfflineProvider);
    super(AddonModAssignProvider.COMPONENT, 'core.mod_assign', AUTO_SYNCED, store);
  }

  /**
   * Where drafts are not wished this hands in, too. Answers whether the site has it.
   *
   * @param submission what the edit began with
   */
  async saveSubmission(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugindata: AssignPluginData,
    submissionstatement: boolean,
    mayWait: boolean,
    siteId: string,
  ): Promise<boolean> {
    const row = await this.makeRow(assign, submission, siteId);
    const submitted = !assign.submissiondrafts;
    return this.submit({ ...row, plugindata, submitted, submissionstatement }, siteId, { mayWait });
  }

  /** Hands the draft in. One that waits on the device leaves first. */
  async submitForGrading(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    submissionstatement: boolean,
    siteId: string,
  ): Promise<void> {
    const stored = await this.submissions.getSubmission(assign.id, siteId);
    const handedIn = { submitted: true, submissionstatement };
    if (!stored) {
      const row = await this.makeRow(assign, submission, siteId);
      await this.submit({ ...row, plugindata: {}, ...handedIn }, siteId);
      return;
    }
    await this.submissions.save({ ...stored, ...handedIn }, siteId);
    try {
      await this.syncStored(assign.id, siteId);
    } catch (error) {
      this.logger.warn('The submission waits on', error);
    }
  }

  override getSyncId({ assignid }: Pick<AssignOfflineSubmissionRecord, 'assignid'>): number {
    return assignid;
  }

  protected override getEventData({ assignid }: AssignOfflineSubmissionRecord): AssignSynced {
    return { assignId: assignid };
  }

  protected override getName({ name }: AssignOfflineSubmissionRecord): string {
    return name;
  }

  protected getText({ plugindata }: AssignOfflineSubmissionRecord): string {
    return plugindata?.onlinetext_editor?.text ?? '';
  }

  protected override getFolder({ assignid, userid }: AssignOfflineSubmissionRecord): string {
    return `mod_assign/${assignid}/submission-${userid}`;
  }

  protected override async withFiles(
    row: AssignOfflineSubmissionRecord,
    step: CoreFilesStep,
  ): Promise<AssignOfflineSubmissionRecord> {
    const files = row.plugindata?.files_filemanager;
    return {
      ...row,
      plugindata: { ...row.plugindata, ...(files !== undefined && { files_filemanager: await step(files) }) },
    };
  }

  /** Nobody's later work is replaced unseen. */
  protected async findObstacle(row: AssignOfflineSubmissionRecord, siteId: string): Promise<string | undefined> {
    const submission = await this.assignments.readSubmissionAnew(row.assignid, siteId);
    const isNewer = (submission?.timemodified ?? 0) > row.onlinetimemodified;
    return isNewer && !this.hasArrived(await this.readFiles(row, siteId), submission!)
      ? this.lang.instant('addon.mod_assign.newersubmission', { $a: row.name })
      : undefined;
  }

  protected override send(...sent: [AssignOfflineSubmissionRecord, siteId: string, callid: string]): Promise<void> {
    return this.assignments.sendSubmission(...sent);
  }

  /** The site may have taken the row already, and only its answer was lost. */
  private hasArrived(
    { plugindata }: AssignOfflineSubmissionRecord,
    { status, plugins }: AssignSubmissionRecord,
  ): boolean {
    const { files_filemanager: files, onlinetext_editor: written } = plugindata;
    if (!files && !written) {
      return status === AddonModAssignProvider.SUBMISSION_STATUS_SUBMITTED;
    }
    const find = (type: string) => plugins.find((plugin) => plugin.type === type);
    const [text, attached] = [find('onlinetext'), find('file')];
    const names = attached ? this.assignments.getSubmissionPluginAttachments(attached).map(getFileName) : [];
    return (
      (!written || (text !== undefined && this.assignments.getSubmissionPluginText(text) === written.text)) &&
      (!files || String(names.sort()) === String(listFiles(files).map(getFileName).sort()))
    );
  }

  private async makeRow(
    { id, course, name }: AssignRecord,
    { timemodified: onlinetimemodified }: AssignSubmissionRecord,
    siteId: string,
  ): Promise<Omit<AssignOfflineSubmissionRecord, 'plugindata' | 'submitted' | 'submissionstatement'>> {
    const userid = (await this.sites.getSite(siteId)).getUserId();
    const timemodified = this.time.timestamp();
    return { assignid: id, userid, courseid: course, name, onlinetimemodified, timemodified };
  }
}
