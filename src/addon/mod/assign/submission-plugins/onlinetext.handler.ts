/*
 * Supplies the component for the text part of a submission and refuses a text with too many words.
 * How the text is read from the form and written to the data comes from the base class, which
 * builds its field names from `type`.
 */
import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from '@core/services/error';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import { countWords, findWordLimit } from './count-words';
import { AddonModAssignWrittenPartHandler } from './written-part';

export class AddonModAssignSubmissionOnlineTextHandler extends AddonModAssignWrittenPartHandler {
  readonly name = 'AddonModAssignSubmissionOnlineTextHandler';
  readonly type = 'onlinetext';

  private readonly lang = inject(CoreLangProvider);

  getComponent(): CoreComponentLoader {
    return () => import('./onlinetext').then((m) => m.AddonModAssignSubmissionOnlineTextComponent);
  }

  checkContent(assign: AssignRecord, _submission: AssignSubmissionRecord, plugin: AssignPluginRecord): void {
    const limit = findWordLimit(assign);
    const words = countWords(this.assignments.getSubmissionPluginText(plugin));
    // No limit, or one of 0, switches the check off. The limit itself is still allowed: with 100,
    // a text of 100 words passes and one of 101 throws.
    if (limit && words > limit) {
      throw new CoreError('local', this.lang.instant('addon.mod_assign.toomanywords', { $a: { words, limit } }));
    }
  }
}
