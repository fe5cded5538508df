/*
 * Joins the syncs of new discussions and of replies, so that a forum can be synced as one
 * activity. The joined base runs them; this class adds an event once something has left, and
 * narrows the refused work to replies.
 */
import { Injectable, inject } from '@angular/core';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreJoinedSync } from '@core/sync/activity-sync';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { AddonModForumDiscussionSync } from './forum-discussion-sync.service';
import { AddonModForumReplySync } from './forum-reply-sync.service';
import { type AddonModForumChange, MANUAL_SYNCED } from './forum.records';

/** New discussions, and answers in any discussion. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncProvider extends CoreJoinedSync {
  private readonly events = inject(CoreEventsProvider);
  private readonly replySync = inject(AddonModForumReplySync);

  constructor() {
    super([inject(AddonModForumDiscussionSync), inject(AddonModForumReplySync)]);
  }

  /** Refused discussions stand in the list. */
  override async getRefused(forumId: number, siteId?: string): Promise<CoreRefusedWork[]> {
    // Refused replies are looked up by discussion, so the discussions of the forum come first.
    // Their lists are then joined: `[[a], [b, c]]` becomes `[a, b, c]`, and no discussions give an
    // empty list.
    const discussions = await this.replySync.findItems(forumId, siteId);
    return (await Promise.all(discussions.map((id) => this.replySync.getRefused(id, siteId)))).flat();
  }

  override async syncStored(forumId: number, siteId?: string, isWanted?: boolean): Promise<boolean> {
    const hasLeft = await super.syncStored(forumId, siteId, isWanted);
    // No event goes out when nothing has left, nor when the sync throws.
    if (hasLeft) {
      this.tellDiscussions(forumId, siteId);
    }
    return hasLeft;
  }

  /** One that is open shows what has become of its answers. */
  tellDiscussions(forumId: number, siteId?: string): void {
    // Without a `discussionId` the change concerns the forum as a whole.
    const change: AddonModForumChange = { forumId };
    this.events.trigger(MANUAL_SYNCED, change, siteId);
  }
}
