import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from '@core/services/error';
import { isRefused } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModAssignOfflineProvider } from './assign-offline.service';
import type {
  AssignOfflineSubmissionRecord,
  AssignPluginData,
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from './assign.records';
import { AddonModAssignProvider } from './assign.service';
import type { AssignPluginConfig } from './plugin.records';
import { AddonModAssignSubmissionDelegate } from './submission-delegate.service';
import { AddonModAssignSubmissionSync } from './submission/submission-sync.service';

/** A submission as its learner left it, with what the device holds of it. */
export interface AssignOpenedSubmission {
  readonly submission: AssignSubmissionRecord;
  readonly stored?: CoreOfflineRow<AssignOfflineSubmissionRecord>;
  /** Whether its form holds something that was not submitted. */
  readonly hasDraft: boolean;
}

/** What is done with all parts of a submission. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignHelperProvider {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly delegate = inject(AddonModAssignSubmissionDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly offline = inject(AddonModAssignOfflineProvider);
  private readonly sync = inject(AddonModAssignSubmissionSync);

  /** Puts what the device holds in the place of what the site had. What the site did not take stands above it. */
  async openSubmission(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    siteId?: string,
  ): Promise<AssignOpenedSubmission> {
    const stored = await this.offline.getSubmission(assign.id, siteId);
    const hasDraft = (await this.sync.getDrafts(assign.id, siteId)).length > 0;
    const isShown = stored !== undefined && !isRefused(stored);
    const data = isShown ? (await this.sync.store.readFiles(stored)).plugindata : {};
    return { submission: this.replaceContent(submission, data), stored, hasDraft };
  }

  /** The submission as it will be with this data. */
  replaceContent(submission: AssignSubmissionRecord, data: AssignPluginData): AssignSubmissionRecord {
    return { ...submission, plugins: submission.plugins.map((plugin) => replacePart(plugin, data)) };
  }

  /** Whether all of it can wait on the device. */
  async canEditOffline(assign: AssignRecord, submission: AssignSubmissionRecord): Promise<boolean> {
    const answers = await this.askAll(submission, (plugin) =>
      this.delegate.canPluginEditOffline(assign, submission, plugin),
    );
    return answers.every((answer) => answer);
  }

  /** Bytes that saving the form uploads. Fails when a size cannot be learnt. */
  async getSubmissionSizeForEdit(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    inputData: AssignPluginInputData,
  ): Promise<number> {
    const sizes = await this.askAll(submission, (plugin) =>
      this.delegate.getPluginSizeForEdit(assign, submission, plugin, inputData),
    );
    return sizes.reduce((total, size) => total + size, 0);
  }

  /** What the user has changed. */
  async prepareSubmissionData(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    inputData: AssignPluginInputData,
  ): Promise<AssignPluginData> {
    const data: AssignPluginData = {};
    await this.askAll(submission, async (plugin) => {
      const asked = [assign, submission, plugin, inputData] as const;
      if (await this.delegate.hasPluginDataChanged(...asked)) {
        await this.delegate.preparePluginSubmissionData(...asked, data);
      }
    });
    return data;
  }

  /** Fails with the reason when the site would take none of it. On the device it would wait in vain. */
  async checkSubmission(assign: AssignRecord, submission: AssignSubmissionRecord): Promise<void> {
    const isEmpty = submission.plugins.every(
      (plugin) =>
        !this.assignments.getSubmissionPluginText(plugin) &&
        !this.assignments.getSubmissionPluginAttachments(plugin).length,
    );
    if (isEmpty) {
      throw new CoreError('local', this.lang.instant('addon.mod_assign.nothingsubmitted'));
    }
    await this.askAll(submission, (plugin) => this.delegate.checkPluginContent(assign, submission, plugin));
  }

  /** Bytes that `copyPreviousAttempt` uploads. Fails when a size cannot be learnt. */
  async getSubmissionSizeForCopy(assign: AssignRecord, previous: AssignSubmissionRecord): Promise<number> {
    const sizes = await this.askAll(previous, (plugin) => this.delegate.getPluginSizeForCopy(assign, plugin));
    return sizes.reduce((total, size) => total + size, 0);
  }

  /** Begins the new attempt with what the previous one holds. Where each save hands the work in, that is left to its form. */
  async copyPreviousAttempt(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    previous: AssignSubmissionRecord,
    siteId: string,
  ): Promise<void> {
    const plugindata = await this.copyContent(assign, previous);
    const row = { ...(await this.sync.makeRow(assign, submission, siteId)), plugindata };
    if (assign.submissiondrafts) {
      await this.sync.submit(row, siteId, { mayWait: false });
    } else if (!(await this.sync.getDrafts(assign.id, siteId)).length) {
      await this.sync.store.keepDraft(row, siteId);
    }
  }

  /** All that the submission holds, for a save of its own. */
  async copyContent(assign: AssignRecord, submission: AssignSubmissionRecord): Promise<AssignPluginData> {
    const data: AssignPluginData = {};
    await this.askAll(submission, (plugin) => this.delegate.copyPluginSubmissionData(assign, plugin, data));
    return data;
  }

  /** The names of the parts that the app cannot edit. */
  async getUnsupportedEditPlugins(plugins: readonly AssignPluginRecord[]): Promise<string[]> {
    await this.delegate.whenLoaded();
    return plugins.filter(({ type }) => !this.delegate.isPluginSupported(type)).map(({ name }) => name);
  }

  getPluginConfig({ configs }: AssignRecord, kind: 'submission' | 'feedback', type: string): AssignPluginConfig {
    const own = configs.filter((config) => config.kind === kind && config.type === type);
    return Object.fromEntries(own.map(({ name, value }) => [name, value]));
  }

  private askAll<Answer>(
    { plugins }: AssignSubmissionRecord,
    ask: (plugin: AssignPluginRecord) => Promise<Answer>,
  ): Promise<Answer[]> {
    return Promise.all(plugins.map(ask));
  }
}

function replacePart(plugin: AssignPluginRecord, data: AssignPluginData): AssignPluginRecord {
  const { files_filemanager: files, [`${plugin.type}_editor` as const]: written } = data;
  if (plugin.type === 'file' && files !== undefined) {
    return { ...plugin, fileareas: [{ area: 'submission_files', files: listFiles(files) }] };
  }
  return written ? { ...plugin, editorfields: [{ name: plugin.type, ...written }] } : plugin;
}
