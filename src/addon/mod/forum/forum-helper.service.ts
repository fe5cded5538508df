import { Injectable, inject } from '@angular/core';
import type { ForumPost } from '@contract/forum';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isTaken } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModForumReplySync } from './forum-reply-sync.service';
import type { AddonModForumOfflineReply, AddonModForumPost } from './forum.records';

/** Shows answers that lie on the device among the posts of the site. */
@Injectable({ providedIn: 'root' })
export class AddonModForumHelperProvider {
  private readonly replySync = inject(AddonModForumReplySync);
  private readonly sites = inject(CoreSitesProvider);

  /** All posts of a discussion. Nobody answers a post twice at a time. */
  async joinPosts(
    online: readonly ForumPost[],
    stored: readonly CoreOfflineRow<AddonModForumOfflineReply>[],
  ): Promise<AddonModForumPost[]> {
    const answered = new Set(stored.map(({ postid }) => postid));
    const waiting = await Promise.all(stored.map((reply) => this.convertOfflineReplyToOnline(reply)));
    return [...online.map((post) => (answered.has(post.id) ? { ...post, canreply: false } : post)), ...waiting];
  }

  private async convertOfflineReplyToOnline(
    reply: CoreOfflineRow<AddonModForumOfflineReply>,
  ): Promise<AddonModForumPost> {
    const { options } = await this.replySync.store.readFiles(reply);
    const info = this.sites.getCurrentSite()?.getInfo();
    return {
      id: false,
      discussion: reply.discussionid,
      parent: reply.postid,
      userid: reply.userid,
      userfullname: info?.fullname,
      userpictureurl: info?.userpictureurl,
      created: reply.timecreated,
      // One that the site has taken stands there until the discussion is read anew.
      modified: isTaken(reply) && reply.timecreated,
      refusal: reply.answer?.error,
      subject: reply.subject,
      message: reply.message,
      attachments: listFiles(options?.attachmentsid),
      postread: true,
      canreply: false,
    };
  }
}
