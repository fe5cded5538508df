import { Injectable, inject } from '@angular/core';
import type { CoreActivitySync } from '@core/course/activity-index-base';
import { CoreEventsProvider } from '@core/services/events.service';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused } from '@core/sync/row-state';
import { AddonModForumDiscussionSync } from './forum-discussion-sync.service';
import { AddonModForumOfflineDiscussions, AddonModForumOfflineReplies } from './forum-offline.service';
import { AddonModForumReplySync } from './forum-reply-sync.service';
import { AUTO_SYNCED, type AddonModForumChange, MANUAL_SYNCED } from './forum.records';

/** All that waits for a forum, by its id: new discussions, and answers in any of its discussions. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncProvider implements CoreActivitySync {
  readonly autoSyncedEvent = AUTO_SYNCED;

  private readonly discussions = inject(AddonModForumOfflineDiscussions);
  private readonly discussionSync = inject(AddonModForumDiscussionSync);
  private readonly events = inject(CoreEventsProvider);
  private readonly replies = inject(AddonModForumOfflineReplies);
  private readonly replySync = inject(AddonModForumReplySync);
  private readonly sites = inject(CoreSitesProvider);

  async getStored(forumid: number, siteId?: string) {
    return [...(await this.discussions.find({ forumid }, siteId)), ...(await this.replies.find({ forumid }, siteId))];
  }

  async isBegun(forumid: number, siteId?: string): Promise<boolean> {
    const started = await this.discussions.find({ forumid }, siteId);
    const answers = await this.replies.find({ forumid }, siteId);
    const begun = await Promise.all([
      ...started.map((row) => this.discussionSync.isBegun(this.discussionSync.getSyncId(row), siteId)),
      ...answers.map((row) => this.replySync.isBegun(this.replySync.getSyncId(row), siteId)),
    ]);
    return begun.includes(true);
  }

  /** Refused discussions stand in the list. */
  async getRefused(forumid: number, siteId?: string) {
    const refused = (await this.replies.find({ forumid }, siteId)).filter(isRefused);
    const discussions = new Set(refused.map((row) => this.replySync.getSyncId(row)));
    return (await Promise.all([...discussions].map((id) => this.replySync.getRefused(id, siteId)))).flat();
  }

  /** Answers whether there was anything that the site took or refused. */
  async syncStored(forumid: number, siteId?: string): Promise<boolean> {
    const started = await this.discussions.find({ forumid }, siteId);
    const answers = await this.replies.find({ forumid }, siteId);
    const forums = new Set(started.map((row) => this.discussionSync.getSyncId(row)));
    const discussions = new Set(answers.map((row) => this.replySync.getSyncId(row)));
    await settleAll([
      ...[...forums].map((id) => this.discussionSync.syncStored(id, siteId)),
      ...[...discussions].map((id) => this.replySync.syncStored(id, siteId)),
    ]);
    if (answers.length) {
      this.tellDiscussions(forumid, siteId);
    }
    return started.length + answers.length > 0;
  }

  /** One that is open shows what has become of its answers. */
  tellDiscussions(forumId: number, siteId?: string): void {
    const change: AddonModForumChange = { forumId };
    this.events.trigger(MANUAL_SYNCED, change, siteId);
  }

  async showWarnings(forumid: number, siteId?: string): Promise<void> {
    const userid = (await this.sites.getSite(siteId)).getUserId();
    await this.discussionSync.showWarnings(this.discussionSync.getSyncId({ forumid, userid }), siteId);
  }
}
