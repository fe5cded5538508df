/*
 * Connects the forum to the site: its functions, change notices, news, file access, page and seed.
 * A call first opens the forum or discussion for its user, then asks the rights, and only then
 * reads or writes posts. Listing, paging and the page share listDiscussions, so they agree on what
 * a user sees and in which order. Both ways of writing store the post first and send the news
 * about it last.
 */
import { html, raw } from 'hono/html';
import { z } from 'zod';
import { activitiesIn, logsViews } from '../../activities';
import { recordView } from '../../course-access';
import { outcome, refuse } from '../../failure';
import type { MayRead } from '../../file-access';
import { type UserCall, id, text, title } from '../../functions/define';
import { notify } from '../../notify';
import type { KeepingFeature } from '../feature';
import { newsOfPost } from './news';
import { addPost, describeDiscussion, describePosts, postsOf } from './posts';
import { EVERYBODY, type ForumRecords, type OpenForum, type StoredPost } from './records';
import { mayAnswer, mayRead, mayStart, mayStartAny, isTeacher, openDiscussion, openForum } from './rights';
import { seedForums } from './seed';

/**
 * Besides the ids of groups this lets EVERYBODY through; a 0 is turned into EVERYBODY where it is
 * used.
 */
const groupid = z.int().min(EVERYBODY);
const attachmentsid = id.optional();

export const forumFeature: KeepingFeature<ForumRecords> = {
  functions: {
    mod_forum_get_forums_by_courses: {
      params: { courseids: z.array(id) },
      answer: ({ courseids }, call) => ({
        forums: activitiesIn(call, 'forum', courseids).map(([{ coursemodule: cmid, ...activity }]) => {
          // Each forum is opened for the caller, since whether they may start a discussion differs
          // from one forum to the next.
          const forum = openForum(call, activity.id);
          const { type, maxbytes, maxattachments, istracked } = forum;
          const cancreatediscussions = mayStartAny(forum);
          return { ...activity, cmid, type, maxbytes, maxattachments, istracked, cancreatediscussions };
        }),
      }),
    },

    mod_forum_get_discussions: {
      params: { forumid: id, page: id, perpage: z.int().positive() },
      answer({ forumid, page, perpage }, call) {
        const discussions = listDiscussions(openForum(call, forumid));
        // Pages count from 0: page 1 with 10 each takes the entries 10 to 19. The total is counted
        // before cutting and covers just what the caller may read; a page past the end is empty.
        return { discussions: discussions.slice(page * perpage, (page + 1) * perpage), total: discussions.length };
      },
    },

    mod_forum_get_posts: {
      params: { discussionid: id },
      answer({ discussionid }, call) {
        const [forum, discussion] = openDiscussion(call, discussionid);
        const { id: cmid, courseid } = forum.module;
        const posts = describePosts(forum, discussion);
        return { forumid: forum.instance, courseid, cmid, locked: discussion.locked, posts };
      },
    },

    mod_forum_get_discussion_rights: {
      params: { forumid: id, groupid },
      answer(args, call) {
        const forum = openForum(call, args.forumid);
        // Treats 0 as startDiscussion does, so what is promised here agrees with what happens on a
        // real attempt.
        return {
          status: mayStart(forum, args.groupid || EVERYBODY),
          canpindiscussions: isTeacher(forum),
          cancreateattachment: forum.maxattachments > 0,
        };
      },
    },

    mod_forum_add_discussion: {
      params: {
        forumid: id,
        groupid,
        subject: title.min(1),
        message: text.min(1),
        options: z.strictObject({
          discussionsubscribe: z.boolean(),
          discussionpinned: z.boolean().optional(),
          attachmentsid,
        }),
      },
      // What is left in args, the group, subject and message, goes along as one object, which
      // startDiscussion takes apart again.
      answer: ({ forumid, options, ...args }, call) => ({
        discussionid: startDiscussion(call, forumid, options, args),
      }),
    },

    mod_forum_add_post: {
      params: { postid: id, subject: title, message: text.min(1), options: z.strictObject({ attachmentsid }) },
      answer({ postid, subject, message, options }, call) {
        const parent = call.site.records.forumPosts.find((post) => post.id === postid);
        if (!parent) {
          refuse('notfound', 'The post that you answer is gone.');
        }
        // Opening comes before the two checks below, so somebody who may not read the discussion
        // is stopped here and does not learn whether it is closed.
        const [forum, discussion] = openDiscussion(call, parent.discussionid);
        // Asked before the rights, so a closed discussion takes no more posts from anybody,
        // teachers included.
        if (discussion.locked) {
          refuse('locked', 'This discussion is closed.');
        }
        if (!mayAnswer(forum, discussion)) {
          refuse('nopermission', 'Only the group of this discussion may answer here.');
        }
        const written = { discussionid: discussion.id, parent: postid, subject, message };
        const post = addPost(forum, written, options.attachmentsid);
        notify(call.site, newsOfPost(call.site, post));
        return { postid: post.id };
      },
    },

    mod_forum_log_view: logsViews('forum', 'forumid'),

    mod_forum_log_discussion_view: {
      params: { discussionid: id },
      answer(args, call) {
        // Comes first, so a refusal leaves neither a recorded view nor a mark on the posts.
        const [{ module }] = openDiscussion(call, args.discussionid);
        recordView(call, module, 'mod_forum_log_discussion_view', args);
        for (const { readers } of postsOf(call, args.discussionid)) {
          // Adds the user once, however often they visit. The posts of the discussion are marked
          // together, which brings the unread count in the spec from 4 down to 0.
          readers.push(...(readers.includes(call.account.id) ? [] : [call.account.id]));
        }
        return { status: true };
      },
    },
  },

  changes: {
    /** Who writes has what is written. */
    forum(visitor, { instance }, since) {
      // A post made exactly at since does not count as new.
      const isNews = (post: StoredPost) => post.created > since && post.userid !== visitor.account.id;
      const forum = openForum(visitor, instance);
      // Filtered by what the visitor may read, or a post in another group would announce a change
      // that they cannot find.
      const discussions = visitor.site.records.forumDiscussions.filter(
        (discussion) => discussion.instance === instance && mayRead(forum, discussion),
      );
      return discussions.some(({ id }) => postsOf(visitor, id).some(isNews)) ? ['discussions'] : [];
    },
  },

  // Gives news for each stored post with its time, in the same form in which new posts are
  // announced by notify.
  news: (site) => site.records.forumPosts.map((post) => [post.created, newsOfPost(site, post)]),

  files: { 'mod_forum/attachment': readers, 'mod_forum/post': readers },

  pages: {
    // Shows the discussions with the same filter and order as the list function, but without
    // pages.
    forum: (visitor, { instance }) =>
      html`${listDiscussions(openForum(visitor, instance)).map(
        ({ subject, message, userfullname }) =>
          html`<h2>${subject}</h2>
            <p>${userfullname}</p>
            ${raw(message)}`,
      )}`,
  },

  seed: seedForums,
};

/** Pinned ones first, then those with the newest posts. */
function listDiscussions(forum: OpenForum) {
  // Described before sorting, because the order uses pinned and timemodified of the description. A
  // pinned discussion from last week stands above an unpinned one from today; with equal pins the
  // difference is 0 and the newer time decides.
  return forum.visitor.site.records.forumDiscussions
    .filter((discussion) => discussion.instance === forum.instance && mayRead(forum, discussion))
    .map((discussion) => describeDiscussion(forum, discussion))
    .sort((one, other) => Number(other.pinned) - Number(one.pinned) || other.timemodified - one.timemodified);
}

function startDiscussion(
  call: UserCall,
  forumid: number,
  options: { discussionsubscribe: boolean; discussionpinned?: boolean; attachmentsid?: number },
  { groupid: wanted, ...written }: { groupid: number; subject: string; message: string },
): number {
  const forum = openForum(call, forumid);
  const group = wanted || EVERYBODY;
  // A pin without the right to it refuses the whole discussion; it is not started unpinned
  // instead.
  if (!mayStart(forum, group) || (options.discussionpinned && !isTeacher(forum))) {
    refuse('nopermission', 'You may not start this discussion.');
  }
  const { forumDiscussions } = call.site.records;
  // One above the highest id, so ids 3 and 7 give 8. The 0 covers an empty list, which would
  // otherwise give -Infinity, and makes the first id 1.
  const discussionid = Math.max(0, ...forumDiscussions.map((discussion) => discussion.id)) + 1;
  // The first post has parent 0 and carries the subject and message, which the discussion record
  // does not hold. It is written before that record, so if addPost throws, no discussion without a
  // post is left.
  const post = addPost(forum, { discussionid, parent: 0, ...written }, options.attachmentsid);
  forumDiscussions.push({
    id: discussionid,
    instance: forumid,
    groupid: group,
    pinned: options.discussionpinned ?? false,
    locked: false,
    subscribers: options.discussionsubscribe ? [call.account.id] : [],
  });
  // Waits until both the post and its discussion are in the records.
  notify(call.site, newsOfPost(call.site, post));
  return discussionid;
}

/** Those who may read the post to which the file belongs. */
function readers(...[account, { itemid }, site]: Parameters<MayRead>): boolean {
  // The itemid of a file is the id of its post. Opening the discussion applies the same rule as
  // reading it: a refusal comes back from outcome as an object with a kind, while success is the
  // pair of forum and discussion, which has none. Without an account or a post the answer is no.
  const post = site.records.forumPosts.find((other) => other.id === itemid);
  return Boolean(account && post && !('kind' in outcome(() => openDiscussion({ site, account }, post.discussionid))));
}
