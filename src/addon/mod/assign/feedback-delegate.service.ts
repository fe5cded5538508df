import { Injectable } from '@angular/core';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AssignPluginDelegate } from './plugin-delegate';
import type { AssignFeedbackPluginHandler } from './plugin.records';

type Asked = Parameters<NonNullable<AssignFeedbackPluginHandler['getPluginFiles']>>;

/** The types of the parts of which feedbacks consist. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDelegate extends AssignPluginDelegate<AssignFeedbackPluginHandler> {
  constructor() {
    super('AddonModAssignFeedbackDelegate');
  }

  async getPluginFiles(...asked: Asked): Promise<CoreDownloadableFile[]> {
    return (await this.findHandler(asked[2]))?.getPluginFiles?.(...asked) ?? this.findFiles(asked[2]);
  }

  async prefetch(...asked: Asked): Promise<void> {
    await (await this.findHandler(asked[2]))?.prefetch?.(...asked);
  }
}
