import { inject } from '@angular/core';
import { CoreCommentsProvider } from '@core/comments/comments.service';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import type { AssignSubmissionPluginHandler } from '../plugin.records';

/** What is said about a submission is written elsewhere, so the form of the submission leaves it out. */
export class AddonModAssignSubmissionCommentsHandler implements AssignSubmissionPluginHandler {
  readonly name = 'AddonModAssignSubmissionCommentsHandler';
  readonly type = 'comments';

  private readonly comments = inject(CoreCommentsProvider);

  isEnabled(): boolean {
    return true;
  }

  getComponent(_plugin: AssignPluginRecord, edit: boolean): CoreComponentLoader | undefined {
    return edit ? undefined : () => import('./comments').then((m) => m.AddonModAssignSubmissionCommentsComponent);
  }

  async prefetch(
    { cmid }: AssignRecord,
    { id }: AssignSubmissionRecord,
    _plugin: AssignPluginRecord,
    siteId: string,
  ): Promise<void> {
    const place = ['assignsubmission_comments', id, 'submission_comments', 0] as const;
    await this.comments.getComments('module', cmid, ...place, siteId);
  }
}
