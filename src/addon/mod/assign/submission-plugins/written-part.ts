/*
 * Carries the text of a submission part between the plugin record, the form and the data to be
 * sent. `read` takes it from the form, or from the record where the form has no such field, and
 * both the check for changes and the preparation of the data build on that. Copying takes the text
 * of the record without looking at the form.
 */
import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { readWritten } from '@core/services/html-lines';
import type {
  AssignPluginData,
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignSubmissionPluginHandler } from '../plugin.records';

const HTML = 1;

/** A part that is written in one field of the form, such as "onlinetext_editor_text". */
export abstract class AddonModAssignWrittenPartHandler implements AssignSubmissionPluginHandler {
  abstract readonly name: string;
  abstract readonly type: string;

  protected readonly assignments = inject(AddonModAssignProvider);

  abstract getComponent(plugin: AssignPluginRecord, edit: boolean): CoreComponentLoader | undefined;

  isEnabled(): boolean {
    return true;
  }

  hasDataChanged(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): boolean {
    // The input passes through `read` here as it does when the data is prepared, so what is
    // compared is what would be sent.
    return this.read(plugin, inputData) !== this.assignments.getSubmissionPluginText(plugin);
  }

  prepareSubmissionData(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    this.write(pluginData, this.read(plugin, inputData));
  }

  copySubmissionData(_assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): void {
    this.write(pluginData, this.assignments.getSubmissionPluginText(plugin));
  }

  private write(pluginData: AssignPluginData, text: string): void {
    // For the type "onlinetext" the key is `onlinetext_editor`. The object of the caller is
    // changed in place, and entries under other keys stay.
    pluginData[`${this.type}_editor` as const] = { text, format: HTML };
  }

  private read(plugin: AssignPluginRecord, inputData: AssignPluginInputData): string {
    const before = this.assignments.getSubmissionPluginText(plugin);
    // Only a missing field falls back to the stored text. An empty string is kept by `??`, so a
    // text that was cleared is not replaced by the old one at this step.
    return readWritten(String(inputData[`${this.type}_editor_text`] ?? before), before);
  }
}
