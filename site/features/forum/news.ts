import { escapeHtml } from '../../escape-html';
import type { News, SeededSite } from '../../notify';
import type { BaseRecords } from '../../records';
import { EVERYBODY, type StoredDiscussion, type StoredPost } from './records';

/** A new discussion is told to all whom it concerns, an answer to those who follow the discussion. */
export function newsOfPost({ address, records }: SeededSite, post: StoredPost): News {
  const { id, instance, groupid, subscribers } = records.forumDiscussions.find(
    (discussion) => discussion.id === post.discussionid,
  )!;
  const { courseid, name } = records.modules.find(
    (module) => module.modname === 'forum' && module.instance === instance,
  )!;
  return {
    kind: 'post',
    title: `${post.subject} · ${name}`,
    message: post.message,
    useridfrom: post.userid,
    courseid,
    text: `<p><strong>${escapeHtml(post.subject)}</strong> · ${escapeHtml(name)}</p>${post.message}`,
    url: `${address}/mod/forum/discuss.php?d=${id}${post.parent ? `#p${post.id}` : ''}`,
    userids: post.parent ? subscribers : concerned(records, courseid, groupid),
  };
}

/** The group of the discussion, or all who are in the course. */
export function concerned(
  { enrolments, groups }: Pick<BaseRecords, 'enrolments' | 'groups'>,
  courseid: number,
  groupid: StoredDiscussion['groupid'],
): number[] {
  const members = groups.find(({ id }) => id === groupid)?.userids;
  return enrolments
    .filter((own) => own.courseid === courseid)
    .filter(({ userid, role }) => groupid === EVERYBODY || role === 'teacher' || members?.includes(userid))
    .map(({ userid }) => userid);
}
