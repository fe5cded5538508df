import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreFileSessionProvider } from '@core/fileuploader/file-session.service';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreError } from '@core/services/error';
import { isLocalEntry } from '@core/services/file-entries';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreWSProvider } from '@core/sites/ws.service';
import type {
  AssignPluginData,
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignSubmissionPluginHandler } from '../plugin.records';

const COMPONENT = AddonModAssignProvider.COMPONENT;
const FILES_FIELD = 'files_filemanager';

export class AddonModAssignSubmissionFileHandler implements AssignSubmissionPluginHandler {
  readonly name = 'AddonModAssignSubmissionFileHandler';
  readonly type = 'file';

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly chosen = inject(CoreChosenFiles);
  private readonly files = inject(CoreFileProvider);
  private readonly session = inject(CoreFileSessionProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly ws = inject(CoreWSProvider);

  isEnabled(): boolean {
    return true;
  }

  getComponent(): CoreComponentLoader {
    return () => import('./file').then((m) => m.AddonModAssignSubmissionFileComponent);
  }

  /** The list of the session is that of an earlier form until the part is in this one. */
  hasDataChanged(
    { id }: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): boolean {
    const before = this.assignments.getSubmissionPluginAttachments(plugin);
    return FILES_FIELD in inputData && this.uploader.areFileListDifferent(this.getChosen(id, inputData), before);
  }

  async getSizeForEdit(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): Promise<number> {
    return this.hasDataChanged(assign, submission, plugin, inputData)
      ? this.sumUp(this.getChosen(assign.id, inputData))
      : 0;
  }

  prepareSubmissionData(
    { id }: AssignRecord,
    _submission: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    pluginData.files_filemanager = [...this.getChosen(id, inputData)];
  }

  getSizeForCopy(_assign: AssignRecord, plugin: AssignPluginRecord): Promise<number> {
    return this.sumUp(this.assignments.getSubmissionPluginAttachments(plugin));
  }

  copySubmissionData(_assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): void {
    pluginData.files_filemanager = this.assignments.getSubmissionPluginAttachments(plugin);
  }

  /** The form names its account. */
  private getChosen(id: number, { [FILES_FIELD]: siteId }: AssignPluginInputData): readonly CoreFileEntry[] {
    return this.session.getFiles(COMPONENT, id, String(siteId));
  }

  /** Files of the site are uploaded again with the others. */
  private async sumUp(files: readonly CoreFileEntry[]): Promise<number> {
    const sizes = await Promise.all(files.map((file) => this.getSize(file)));
    return sizes.reduce((total, size) => total + size, 0);
  }

  private async getSize(file: CoreFileEntry): Promise<number> {
    if (isLocalEntry(file)) {
      await this.chosen.whenRead(file);
      return (await this.files.getFileObjectFromFileEntry(file)).size;
    }
    const size = file.filesize ?? (await this.ws.getRemoteFileSize(file.fileurl));
    if (size < 0) {
      throw new CoreError('local', '');
    }
    return size;
  }
}
