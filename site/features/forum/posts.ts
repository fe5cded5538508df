/*
 * Turns stored posts into the shape that the contract promises, and stores new ones. Both readers
 * start from the posts that `postsOf` picks for one discussion and look up authors, groups and
 * files in the same site records. Neither marks anything as read. Writing appends to `forumPosts`,
 * so the next description already contains the new post.
 */
import type { ForumDiscussion, ForumPost } from '@contract/forum';
import type { Visitor } from '../../course-access';
import { fileRecord, moduleContext } from '../../files';
import type { StoredFile } from '../../records/files';
import { saveDraft } from '../../uploads';
import { EVERYBODY, type OpenForum, type StoredDiscussion, type StoredPost } from './records';
import { mayAnswer } from './rights';

type Written = Pick<StoredPost, 'discussionid' | 'parent' | 'subject' | 'message'>;

export function postsOf({ site }: Visitor, discussionid: number): StoredPost[] {
  return site.records.forumPosts.filter((post) => post.discussionid === discussionid);
}

export function describeDiscussion(forum: OpenForum, discussion: StoredDiscussion): ForumDiscussion {
  const { visitor, istracked } = forum;
  const posts = postsOf(visitor, discussion.id);
  // The post without a parent speaks for the whole discussion. Each discussion must have one, or
  // taking `subject` from it below would throw.
  const first = posts.find(({ parent }) => !parent)!;
  const unread = posts.filter(({ readers }) => !readers.includes(visitor.account.id));
  const group = visitor.site.records.groups.find(({ id }) => id === discussion.groupid);
  const { subject, message, created } = first;
  // If Chloe writes the first post and Lena, Chloe, Marta and Samir answer, there are five posts
  // and `numreplies` is 4. If nobody has read the others' posts, Lena's `numunread` is 4 and
  // Chloe's is 3, as authors count as readers of their own.
  return {
    discussion: discussion.id,
    subject,
    message,
    ...authorOf(visitor, first),
    created,
    timemodified: Math.max(...posts.map((post) => post.created)),
    pinned: discussion.pinned,
    numreplies: posts.length - 1,
    numunread: istracked ? unread.length : 0,
    ...(discussion.groupid !== EVERYBODY && { groupname: group?.name }),
    locked: discussion.locked,
  };
}

export function describePosts(forum: OpenForum, discussion: StoredDiscussion): ForumPost[] {
  const { visitor, module } = forum;
  const posts = postsOf(visitor, discussion.id);
  const canreply = mayAnswer(forum, discussion);
  // The attachments of the whole forum are picked once, then shared out by `itemid`, which holds
  // the id of the post.
  const files = visitor.site.records.files.filter(
    ({ contextid, area }) => contextid === moduleContext(module.id) && area === 'attachment',
  );
  return posts.map((post) => {
    const attachments = files.filter(({ itemid }) => itemid === post.id).map((file) => fileRecord(visitor.site, file));
    return {
      id: post.id,
      discussion: discussion.id,
      parent: post.parent,
      ...authorOf(visitor, post),
      created: post.created,
      modified: post.created,
      mailed: 1,
      mailnow: 0,
      subject: post.subject,
      message: post.message,
      messageformat: 1,
      messagetrust: 0,
      attachment: attachments.length ? 1 : 0,
      attachments,
      totalscore: 0,
      postread: post.readers.includes(visitor.account.id),
      canreply,
      children: posts.filter(({ parent }) => parent === post.id).map(({ id }) => id),
    };
  });
}

/** A refused file leaves no post. */
export function addPost({ visitor, module, ...forum }: OpenForum, written: Written, draftid?: number): StoredPost {
  const { site, account } = visitor;
  // The id is needed before the post exists, because the files are stored under it. The 0 keeps
  // the first id at 1, since `Math.max` of nothing is -Infinity.
  const id = Math.max(0, ...site.records.forumPosts.map((post) => post.id)) + 1;
  if (draftid) {
    const place: Pick<StoredFile, 'contextid' | 'component' | 'area' | 'itemid'> = {
      contextid: moduleContext(module.id),
      component: 'mod_forum',
      area: 'attachment',
      itemid: id,
    };
    saveDraft(site, account, draftid, place, { files: forum.maxattachments, bytes: forum.maxbytes });
  }
  // The author is a reader from the start, so nobody's own post counts as unread.
  const post = { id, ...written, userid: account.id, created: site.now(), readers: [account.id] };
  site.records.forumPosts.push(post);
  return post;
}

function authorOf({ site }: Visitor, { userid }: StoredPost) {
  const { fullname, profileimageurl } = site.personOf(site.records.accounts.find(({ id }) => id === userid)!);
  return { userid, userfullname: fullname, userpictureurl: profileimageurl };
}
