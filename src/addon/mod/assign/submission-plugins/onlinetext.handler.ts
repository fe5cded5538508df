import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from '@core/services/error';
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
import { countWords, findWordLimit } from './count-words';

const HTML = 1;
const TEXT_FIELD = 'onlinetext_editor_text';

export class AddonModAssignSubmissionOnlineTextHandler implements AssignSubmissionPluginHandler {
  readonly name = 'AddonModAssignSubmissionOnlineTextHandler';
  readonly type = 'onlinetext';

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly lang = inject(CoreLangProvider);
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
    // As browsers have it in a field.
    const before = this.textUtils.replaceNewLines(this.assignments.getSubmissionPluginText(plugin), '\n');
    return TEXT_FIELD in inputData && inputData[TEXT_FIELD] !== before;
  }

  prepareSubmissionData(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    const text = String(inputData[TEXT_FIELD]);
    pluginData.onlinetext_editor = { text: text && this.textUtils.formatHtmlLines(text), format: HTML };
  }

  checkContent(assign: AssignRecord, _submission: AssignSubmissionRecord, plugin: AssignPluginRecord): void {
    const limit = findWordLimit(assign);
    const words = countWords(this.assignments.getSubmissionPluginText(plugin));
    if (limit && words > limit) {
      throw new CoreError('local', this.lang.instant('addon.mod_assign.toomanywords', { $a: { words, limit } }));
    }
  }

  copySubmissionData(_assign: AssignRecord, plugin: AssignPluginRecord, pluginData: AssignPluginData): void {
    const text = this.assignments.getSubmissionPluginText(plugin);
    pluginData.onlinetext_editor = { text, format: HTML };
  }
}
