import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModForumDiscussionSync } from './forum-discussion-sync.service';
import { AddonModForumOfflineReplies } from './forum-offline.service';
import { type AddonModForumOfflineReply, type AddonModForumSynced, AUTO_SYNCED } from './forum.records';
import { AddonModForumProvider } from './forum.service';

/** Answers posts. Answers that wait on the device leave discussion by discussion. */
@Injectable({ providedIn: 'root' })
export class AddonModForumReplySync extends CoreOfflineSync<AddonModForumOfflineReply> {
  private readonly forums = inject(AddonModForumProvider);
  private readonly discussionSync = inject(AddonModForumDiscussionSync);

  constructor() {
    super(AddonModForumProvider.COMPONENT, 'core.mod_forum', AUTO_SYNCED, inject(AddonModForumOfflineReplies));
  }

  override getSyncId({ discussionid, userid }: Pick<AddonModForumOfflineReply, 'discussionid' | 'userid'>): string {
    return `discussion#${discussionid}#${userid}`;
  }

  protected override getName({ name }: AddonModForumOfflineReply): string {
    return name;
  }

  protected override getWord(): string {
    return 'core.posted';
  }

  override describe({ message, options }: AddonModForumOfflineReply): CoreWords {
    return { text: message, files: listFiles(options?.attachmentsid) };
  }

  /** It stands there below the post that it answers. */
  protected override getForm({ discussionid: discussionId }: AddonModForumOfflineReply): CorePagePlace {
    return { name: 'AddonModForumDiscussionPage', params: { discussionId } };
  }

  /** The discussion may be gone, and the forum is still there. */
  protected override getWarningId(row: AddonModForumOfflineReply): string {
    return this.discussionSync.getSyncId(row);
  }

  protected override getEventData(row: AddonModForumOfflineReply): Omit<AddonModForumSynced, 'id'> {
    return { forumId: row.forumid, userId: row.userid, discussionId: row.discussionid };
  }

  protected override getFolder({ forumid, postid }: AddonModForumOfflineReply): string {
    return `mod_forum/${forumid}/reply-${postid}`;
  }

  protected override async withFiles(
    row: AddonModForumOfflineReply,
    step: CoreFilesStep,
  ): Promise<AddonModForumOfflineReply> {
    // Rows of the previous app may have no options.
    const attachmentsid = row.options?.attachmentsid;
    return attachmentsid ? { ...row, options: { attachmentsid: await step(attachmentsid) } } : row;
  }

  protected override send(...sent: [AddonModForumOfflineReply, siteId: string, callid: string]): Promise<void> {
    return this.forums.replyToPost(...sent);
  }

  protected override read({ discussionid }: AddonModForumOfflineReply, siteId: string): Promise<unknown> {
    return this.forums.getDiscussionPosts(discussionid, siteId);
  }
}
