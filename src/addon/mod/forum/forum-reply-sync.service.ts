/*
 * Sends replies that were stored on the device, with the same sync base as new discussions but
 * grouped more finely. A row belongs to a discussion for syncing and to a forum as its activity,
 * and the overrides keep these two levels apart. Sending and reading go through the forum service.
 */
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModForumDiscussionSync } from './forum-discussion-sync.service';
import { AddonModForumOfflineReplies } from './forum-offline.service';
import { type AddonModForumOfflineReply, type AddonModForumSynced, AUTO_SYNCED } from './forum.records';
import { AddonModForumProvider } from './forum.service';

/** Answers posts. Answers that wait on the device leave discussion by discussion. */
@Injectable({ providedIn: 'root' })
export class AddonModForumReplySync extends CoreSyncServiceBase<AddonModForumOfflineReply> {
  private readonly forums = inject(AddonModForumProvider);
  private readonly discussionSync = inject(AddonModForumDiscussionSync);

  constructor() {
    super(AddonModForumProvider.COMPONENT, 'core.mod_forum', AUTO_SYNCED, inject(AddonModForumOfflineReplies));
  }

  /**
   * Replies of one user in one discussion share an id, whichever post they answer: discussion 8
   * and user 12 give `discussion#8#12`.
   */
  override getSyncId({ discussionid, userid }: Pick<AddonModForumOfflineReply, 'discussionid' | 'userid'>): string {
    return `discussion#${discussionid}#${userid}`;
  }

  protected override getWord(): string {
    return 'core.posted';
  }

  override describe({ message, options }: AddonModForumOfflineReply): CoreWords {
    return { text: message, files: listFiles(options?.attachmentsid) };
  }

  /** It stands there below the post that it answers. */
  override getForm({ discussionid: discussionId }: AddonModForumOfflineReply): CorePagePlace {
    return { name: 'AddonModForumDiscussionPage', params: { discussionId } };
  }

  /**
   * The forum, although `getSyncId` goes by discussion: one activity can thus have several groups
   * of replies waiting.
   */
  protected override getActivityId({ forumid }: AddonModForumOfflineReply): number {
    return forumid;
  }

  /**
   * Unlike the event data of a new discussion, this names the discussion too, so that a listener
   * can tell which one has changed.
   */
  protected override getEventData(row: AddonModForumOfflineReply): Omit<AddonModForumSynced, 'id'> {
    return { forumId: row.forumid, userId: row.userid, discussionId: row.discussionid };
  }

  protected override send(...sent: [AddonModForumOfflineReply, siteId: string, callid: string]): Promise<void> {
    return this.forums.replyToPost(...sent);
  }

  /**
   * Reads the posts of the one discussion that the reply belongs to, not the list of the forum.
   */
  protected override read({ discussionid }: AddonModForumOfflineReply, siteId: string): Promise<unknown> {
    return this.forums.getDiscussionPosts(discussionid, siteId);
  }
}
