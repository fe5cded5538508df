import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import type { Forum, ForumDiscussion, ForumDiscussionPosts } from '@contract/forum';
import { findActivity } from '@core/course/find-activity';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type {
  AddonModForumOfflineDiscussion,
  AddonModForumOfflineReply,
  AddonModForumView,
  AddonModForumChange,
} from './forum.records';

export type AddonModForumCanAddResult = SiteAnswer<'mod_forum_get_discussion_rights'>;

const PREFIX = 'AddonModForum:';
/** What changes whenever somebody reads or writes. */
const TALKS = `${PREFIX}talks:`;
const PER_PAGE = 10;

/** Forums, their discussions and posts on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModForumProvider {
  static readonly COMPONENT = 'AddonModForum';
  /** The group of a discussion that is for everybody. */
  static readonly ALL_PARTICIPANTS = -1;
  /** Event: the user has started a discussion, or changed or discarded one that waits on the device. */
  static readonly NEW_DISCUSSION_EVENT: CoreEventName<AddonModForumChange> = 'addon_mod_forum_new_discussion';
  /** Event: the same for an answer. */
  static readonly REPLY_DISCUSSION_EVENT: CoreEventName<AddonModForumChange> = 'addon_mod_forum_reply_discussion';
  /** Event: the site knows that the user has read a discussion. */
  static readonly VIEW_DISCUSSION_EVENT: CoreEventName<AddonModForumView> = 'addon_mod_forum_view_discussion';

  private readonly events = inject(CoreEventsProvider);
  private readonly sites = inject(CoreSitesProvider);

  getForum(courseId: number, cmId: number, siteId?: string): Promise<Forum> {
    return this.findForum(courseId, ({ cmid }) => cmid === cmId, siteId);
  }

  getForumById(courseId: number, forumId: number, siteId?: string): Promise<Forum> {
    return this.findForum(courseId, ({ id }) => id === forumId, siteId);
  }

  /** Whether the user may start a discussion for everybody, and what with. */
  canAddDiscussionToAll(forumId: number, siteId?: string): Promise<AddonModForumCanAddResult> {
    return this.canAddDiscussion(forumId, AddonModForumProvider.ALL_PARTICIPANTS, siteId);
  }

  async canAddDiscussion(forumid: number, groupid: number, siteId?: string): Promise<AddonModForumCanAddResult> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_forum_get_discussion_rights', { forumid, groupid }, { cacheKey: rightsKey(forumid) });
  }

  async invalidateCanAddDiscussion(forumId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(rightsKey(forumId));
  }

  /** A page of the list, from 0. */
  async getDiscussions(
    forumid: number,
    page: number,
    siteId?: string,
  ): Promise<{ discussions: ForumDiscussion[]; canLoadMore: boolean }> {
    const site = await this.sites.getSite(siteId);
    const args = { forumid, page, perpage: PER_PAGE };
    const { discussions, total } = await site.read('mod_forum_get_discussions', args, { cacheKey: listKey(forumid) });
    return { discussions, canLoadMore: discussions.length > 0 && (page + 1) * PER_PAGE < total };
  }

  /** The page of the list that holds what comes after so many discussions. */
  getNextPage(loaded: number): number {
    return Math.floor(loaded / PER_PAGE);
  }

  async invalidateDiscussionsList(forumId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(listKey(forumId));
  }

  async getDiscussionPosts(discussionid: number, siteId?: string): Promise<ForumDiscussionPosts> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_forum_get_posts', { discussionid }, { cacheKey: postsKey(discussionid) });
  }

  async invalidateDiscussionPosts(discussionId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(postsKey(discussionId));
  }

  /** The next reading asks the site for the forums, their discussions and posts, and what the user may do there. */
  async invalidateContent(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(PREFIX);
  }

  async addNewDiscussion(discussion: AddonModForumOfflineDiscussion, siteId: string, callid: string): Promise<void> {
    const { forumid, groupid, subject, message, options } = discussion;
    const site = await this.sites.getSite(siteId);
    const args = { forumid, groupid, subject, message, options: withDraft(options) };
    await site.write('mod_forum_add_discussion', args, { callid, outdates: TALKS });
  }

  async replyToPost(reply: AddonModForumOfflineReply, siteId: string, callid: string): Promise<void> {
    const { postid, subject, message, options } = reply;
    const site = await this.sites.getSite(siteId);
    const args = { postid, subject, message, options: withDraft(options) };
    await site.write('mod_forum_add_post', args, { callid, outdates: TALKS });
  }

  async logView(forumid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_forum_log_view', { forumid });
  }

  /** From then on its posts count as read. */
  async logDiscussionView(forumId: number, discussionid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_forum_log_discussion_view', { discussionid });
    await Promise.all([listKey(forumId), postsKey(discussionid)].map((key) => site.ageAnswersStartingWith(key)));
    const data: AddonModForumView = { forumId, discussion: discussionid };
    this.events.trigger(AddonModForumProvider.VIEW_DISCUSSION_EVENT, data, site.getId());
  }

  private async findForum(courseId: number, isWanted: (forum: Forum) => boolean, siteId?: string): Promise<Forum> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${PREFIX}forums:${courseId}` };
    const { forums } = await site.readShared('mod_forum_get_forums_by_courses', { courseids: [courseId] }, options);
    return findActivity(forums, isWanted);
  }
}

/** Files are a draft area of the site by now. */
function withDraft<Options extends { readonly attachmentsid?: unknown }>(options: Options) {
  return options as Omit<Options, 'attachmentsid'> & { attachmentsid?: number };
}

function rightsKey(forumId: number): string {
  return `${PREFIX}rights:${forumId}`;
}

function listKey(forumId: number): string {
  return `${TALKS}${forumId}#`;
}

function postsKey(discussionId: number): string {
  return `${TALKS}posts:${discussionId}#`;
}

/** What a discussion shows first. */
export function readDiscussionPosts({ discussionId }: CorePageParams): Promise<ForumDiscussionPosts> {
  return inject(AddonModForumProvider).getDiscussionPosts(discussionId as number);
}
