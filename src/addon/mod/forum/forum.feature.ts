/*
 * Declares what forums add to the app: pages, a reading, tables of unsent work with their syncs,
 * and handlers. The code behind them stays behind dynamic imports, so that this object can be
 * loaded without it; only the table definitions come along.
 */
import type { CoreFeature } from '@core/feature';
import { DISCUSSIONS_TABLE, REPLIES_TABLE } from './forum.tables';

export const forumFeature = {
  pages: {
    AddonModForumIndexPage: () => import('./forum.pages').then((m) => m.AddonModForumIndexPage),
    AddonModForumDiscussionPage: () => import('./forum.pages').then((m) => m.AddonModForumDiscussionPage),
    AddonModForumNewDiscussionPage: () =>
      import('./new-discussion/new-discussion.page').then((m) => m.AddonModForumNewDiscussionPage),
  },
  readings: { AddonModForumDiscussionPage: () => import('./forum.pages').then((m) => m.readDiscussionPosts) },
  unsentWork: [
    {
      table: DISCUSSIONS_TABLE,
      legacyName: 'qva_mod_forum_offline_discussions',
      sync: () => import('./forum-discussion-sync.service').then((m) => m.AddonModForumDiscussionSync),
    },
    {
      table: REPLIES_TABLE,
      legacyName: 'qva_mod_forum_offline_replies',
      sync: () => import('./forum-reply-sync.service').then((m) => m.AddonModForumReplySync),
    },
  ],
  handlers: {
    // Kept apart from `mod_forum`, whose import also brings in the code for links and downloads.
    row_forum: () => import('./forum-module.handler').then((m) => m.AddonModForumModuleHandler),
    mod_forum: () => import('./forum.handlers').then((m) => m.registerForumHandlers),
  },
} satisfies CoreFeature;
