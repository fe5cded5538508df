import { Injectable, inject } from '@angular/core';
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
import type { AssignPluginConfig } from './plugin.records';
import { AddonModAssignSubmissionDelegate } from './submission-delegate.service';
import { AddonModAssignSubmissionSync } from './submission/submission-sync.service';

/** A submission as its learner left it, with what waits on the device. */
export interface AssignOpenedSubmission {
  readonly submission: AssignSubmissionRecord;
  readonly stored?: AssignOfflineSubmissionRecord;
}

/** What is done with all parts of a submission. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignHelperProvider {
  private readonly delegate = inject(AddonModAssignSubmissionDelegate);
  private readonly offline = inject(AddonModAssignOfflineProvider);
  private readonly sync = inject(AddonModAssignSubmissionSync);

  /** Puts what waits on the device in the place of what the site has. */
  async openSubmission(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    siteId?: string,
  ): Promise<AssignOpenedSubmission> {
    const waiting = await this.offline.getSubmission(assign.id, siteId);
    if (!waiting) {
      return { submission };
    }
    const stored = await this.sync.readFiles(waiting, siteId);
    const plugins = submission.plugins.map((plugin) => replaceContent(plugin, stored.plugindata));
    return { submission: { ...submission, plugins }, stored };
  }

  /** Whether all of it can wait on the device. */
  async canEditOffline(assign: AssignRecord, submission: AssignSubmissionRecord): Promise<boolean> {
    const answers = await this.askAll(submission, (plugin) =>
      this.delegate.canPluginEditOffline(assign, submission, plugin),
    );
    return answers.every((answer) => answer);
  }

  async hasSubmissionDataChanged(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    inputData: AssignPluginInputData,
  ): Promise<boolean> {
    const answers = await this.askAll(submission, (plugin) =>
      this.delegate.hasPluginDataChanged(assign, submission, plugin, inputData),
    );
    return answers.some((answer) => answer);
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

  async prepareSubmissionData(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    inputData: AssignPluginInputData,
  ): Promise<AssignPluginData> {
    const data: AssignPluginData = {};
    await this.askAll(submission, (plugin) =>
      this.delegate.preparePluginSubmissionData(assign, submission, plugin, inputData, data),
    );
    return data;
  }

  async clearSubmissionPluginTmpData(assign: AssignRecord, submission: AssignSubmissionRecord): Promise<void> {
    await this.askAll(submission, (plugin) => this.delegate.clearPluginTmpData(assign, submission, plugin));
  }

  /** Bytes that `copyPreviousAttempt` uploads. Fails when a size cannot be learnt. */
  async getSubmissionSizeForCopy(assign: AssignRecord, previous: AssignSubmissionRecord): Promise<number> {
    const sizes = await this.askAll(previous, (plugin) => this.delegate.getPluginSizeForCopy(assign, plugin));
    return sizes.reduce((total, size) => total + size, 0);
  }

  /** Begins the new attempt with what the previous one holds. It needs the site. */
  async copyPreviousAttempt(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    previous: AssignSubmissionRecord,
    siteId: string,
  ): Promise<void> {
    const data: AssignPluginData = {};
    await this.askAll(previous, (plugin) => this.delegate.copyPluginSubmissionData(assign, plugin, data));
    // Whoever copies has been asked for the statement.
    await this.sync.saveSubmission(assign, submission, data, true, false, siteId);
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

function replaceContent(plugin: AssignPluginRecord, stored: AssignPluginData): AssignPluginRecord {
  const { files_filemanager: files, onlinetext_editor: written } = stored;
  if (plugin.type === 'file' && files !== undefined) {
    return { ...plugin, fileareas: [{ area: 'submission_files', files: listFiles(files) }] };
  }
  return plugin.type === 'onlinetext' && written
    ? { ...plugin, editorfields: [{ name: 'onlinetext', ...written }] }
    : plugin;
}
