/** Whoever opens a forum mostly goes on to one of its discussions: they are one file, so that its tap waits for none. */
export { AddonModForumDiscussionPage } from './discussion/discussion.page';
export { readDiscussionPosts } from './forum.service';
export { AddonModForumIndexPage } from './index/index.page';
