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

export class AddonModAssignSubmissionOnlineTextHandler implements AssignSubmissionPluginHandler {
  readonly name = 'AddonModAssignSubmissionOnlineTextHandler';
  readonly type = 'onlinetext';

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  isEnabled(): boolean {
    return true;
  }

  getComponent(): CoreComponentLoader {
    return () => import('./onlinetext').then((m) => m.AddonModAssignSubmissionOnlineTextComponent);
  }

  hasDataChanged(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
  ): boolean {
    return readText(inputData) !== this.assignments.getSubmissionPluginText(plugin);
  }

  prepareSubmissionData(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    const text = readText(inputData);
    pluginData.onlinetext_editor = { text: text && this.textUtils.formatHtmlLines(text), format: HTML };
  }

  copySubmissionData(_assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): void {
    const text = this.assignments.getSubmissionPluginText(plugin);
    pluginData.onlinetext_editor = { text, format: HTML };
  }
}

function readText({ onlinetext_editor_text: text }: AssignPluginInputData): string {
  return typeof text === 'string' ? text : '';
}
