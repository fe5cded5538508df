import { Injectable } from '@angular/core';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { AssignOfflineSubmissionRecord } from './assign.records';
import { SUBMISSIONS_TABLE } from './assign.tables';

/** What the user did in assignments and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignOfflineProvider extends CoreOfflineStore<AssignOfflineSubmissionRecord> {
  constructor() {
    super(SUBMISSIONS_TABLE, 'onlinetimemodified');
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

  /** The user's own one, also of a team. */
  async getSubmission(
    assignid: number,
    siteId?: string,
  ): Promise<CoreOfflineRow<AssignOfflineSubmissionRecord> | undefined> {
    const [stored] = await this.find({ assignid }, siteId);
    return stored;
  }
}
