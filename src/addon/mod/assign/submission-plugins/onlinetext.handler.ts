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
    return readText(inputData) !== this.assignments.getSubmissionPluginText(plugin);
  }

  /** On the device a text that is too long would wait in vain: the site takes none of it. */
  prepareSubmissionData(
    assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    inputData: AssignPluginInputData,
    pluginData: AssignPluginData,
  ): void {
    const text = readText(inputData);
    const limit = findWordLimit(assign);
    const words = countWords(text);
    if (limit && words > limit) {
      throw new CoreError('local', this.lang.instant('addon.mod_assign.toomanywords', { $a: { words, limit } }));
    }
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
