import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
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
  private readonly textUtils = inject(CoreTextUtilsProvider);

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
    const written = inputData[`${this.type}_editor_text`];
    // As browsers have it in a field.
    const before = this.textUtils.replaceNewLines(this.assignments.getSubmissionPluginText(plugin), '\n');
    return written !== undefined && ![written, this.format(written)].includes(before);
  }

  prepareSubmissionData(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    this.write(pluginData, this.format(inputData[`${this.type}_editor_text`]));
  }

  copySubmissionData(_assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): void {
    this.write(pluginData, this.assignments.getSubmissionPluginText(plugin));
  }

  private write(pluginData: AssignPluginData, text: string): void {
    pluginData[`${this.type}_editor` as const] = { text, format: HTML };
  }

  /** Fields without an editor hold plain text. */
  private format(written: string | boolean): string {
    const text = String(written);
    return text && this.textUtils.formatHtmlLines(text);
  }
}
