/*
 * Two stores for what a user writes in forums, one for new discussions and one for replies, each
 * on a table of its own. Both leave the storing to the base class and only show it where a row
 * keeps its attachments.
 */
import { Injectable } from '@angular/core';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModForumOfflineDiscussion, AddonModForumOfflineReply } from './forum.records';
import { DISCUSSIONS_TABLE, REPLIES_TABLE } from './forum.tables';

@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineDiscussions extends CoreOfflineStore<AddonModForumOfflineDiscussion> {
  constructor() {
    super(DISCUSSIONS_TABLE);
  }

  protected override async withFiles(
    row: AddonModForumOfflineDiscussion,
    step: CoreFilesStep,
  ): Promise<AddonModForumOfflineDiscussion> {
    // Rows of the previous app may have no options.
    const attachmentsid = row.options?.attachmentsid;
    // The row itself stays as it is. Spreading the old options first keeps the subscription and
    // the pin in the copy.
    return attachmentsid ? { ...row, options: { ...row.options, attachmentsid: await step(attachmentsid) } } : row;
  }
}

@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineReplies extends CoreOfflineStore<AddonModForumOfflineReply> {
  constructor() {
    super(REPLIES_TABLE);
  }

  protected override async withFiles(
    row: AddonModForumOfflineReply,
    step: CoreFilesStep,
  ): Promise<AddonModForumOfflineReply> {
    // Rows of the previous app may have no options.
    const attachmentsid = row.options?.attachmentsid;
    // Attachments are the only option of a reply, so nothing else has to be carried over.
    return attachmentsid ? { ...row, options: { attachmentsid: await step(attachmentsid) } } : row;
  }
}
