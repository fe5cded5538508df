/*
 * Sends discussions that were stored on the device, by telling the shared sync base how to treat
 * such a row. The constructor hands the base its store and the event for automatic syncs. The
 * overrides derive keys, texts and event data from the row alone, and only sending and reading go
 * through the forum service.
 */
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModForumOfflineDiscussions } from './forum-offline.service';
import { type AddonModForumOfflineDiscussion, type AddonModForumSynced, AUTO_SYNCED } from './forum.records';
import { AddonModForumProvider } from './forum.service';

/** Starts discussions. Those of a forum that wait on the device leave together. */
@Injectable({ providedIn: 'root' })
export class AddonModForumDiscussionSync extends CoreSyncServiceBase<AddonModForumOfflineDiscussion> {
  private readonly forums = inject(AddonModForumProvider);

  constructor() {
    super(AddonModForumProvider.COMPONENT, 'core.mod_forum', AUTO_SYNCED, inject(AddonModForumOfflineDiscussions));
  }

  /**
   * Rows of one user in one forum share an id: forum 5 and user 12 give `forum#5#12`. The prefix
   * keeps it apart from the ids of replies, which start with `discussion#` and belong to the same
   * component.
   */
  override getSyncId({ forumid, userid }: Pick<AddonModForumOfflineDiscussion, 'forumid' | 'userid'>): string {
    return `forum#${forumid}#${userid}`;
  }

  protected override getWord(): string {
    return 'core.posted';
  }

  override describe({ message, options }: AddonModForumOfflineDiscussion): CoreWords {
    return { text: message, files: listFiles(options?.attachmentsid) };
  }

  override getForm(row: AddonModForumOfflineDiscussion): CorePagePlace | undefined {
    const { cmid: cmId, courseid: courseId, forumid: forumId, timecreated: timeCreated } = row;
    // The form's page takes `cmId` as a parameter, so a row without one has no page to go to.
    return cmId
      ? { name: 'AddonModForumNewDiscussionPage', params: { courseId, cmId, forumId, timeCreated } }
      : undefined;
  }

  protected override getActivityId({ forumid }: AddonModForumOfflineDiscussion): number {
    return forumid;
  }

  protected override getEventData({
    forumid,
    userid,
  }: AddonModForumOfflineDiscussion): Omit<AddonModForumSynced, 'id'> {
    return { forumId: forumid, userId: userid };
  }

  protected override send(...sent: [AddonModForumOfflineDiscussion, siteId: string, callid: string]): Promise<void> {
    return this.forums.addNewDiscussion(...sent);
  }

  protected override read({ forumid }: AddonModForumOfflineDiscussion, siteId: string): Promise<unknown> {
    return this.forums.getDiscussions(forumid, 0, siteId);
  }
}
