/*
 * Decides who may open, read, answer and start discussions in a forum. `openForum` joins the
 * stored forum with its module and visitor, and the other checks work on that result. They depend
 * on the visitor's role in the course, the group mode and membership in the group.
 */
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { EVERYBODY, type OpenForum, type StoredDiscussion } from './records';

const SEPARATE = 1;

export function openForum(visitor: Visitor, instance: number): OpenForum {
  const module = openActivity(visitor, 'forum', instance);
  const forum = visitor.site.records.forums.find((other) => other.instance === instance)!;
  return { ...forum, visitor, module };
}

/** The discussion with its forum, for those who may read it. */
export function openDiscussion(visitor: Visitor, id: number): [OpenForum, StoredDiscussion] {
  const discussion = visitor.site.records.forumDiscussions.find((other) => other.id === id);
  if (!discussion) {
    refuse('notfound', 'This discussion is gone.');
  }
  const forum = openForum(visitor, discussion.instance);
  // The forum has to be open first, because the group mode and the course come from its module.
  if (!mayRead(forum, discussion)) {
    refuse('nopermission', 'This discussion belongs to another group.');
  }
  return [forum, discussion];
}

export function isTeacher({ visitor, module }: OpenForum): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

/**
 * Groups hide discussions in separate mode only. In any other mode those of a foreign group can be
 * read, though `mayAnswer` still keeps its learners from answering.
 */
export function mayRead(forum: OpenForum, { groupid }: StoredDiscussion): boolean {
  return forum.module.groupmode !== SEPARATE || groupid === EVERYBODY || isTeacher(forum) || isIn(forum, groupid);
}

/**
 * A lock holds for teachers too. The group counts here whatever the group mode is.
 */
export function mayAnswer(forum: OpenForum, { groupid, locked }: StoredDiscussion): boolean {
  const isMember = roleIn(forum.visitor, forum.module.courseid) !== undefined;
  return !locked && isMember && (groupid === EVERYBODY || isTeacher(forum) || isIn(forum, groupid));
}

/** Learners start discussions in their own groups, and where there are no groups for everybody. */
export function mayStart(forum: OpenForum, groupid: number): boolean {
  const { type, module, visitor } = forum;
  const role = roleIn(visitor, module.courseid);
  // In a `single` forum not even teachers start another discussion.
  if (!role || type === 'single' || (type === 'news' && role !== 'teacher')) {
    return false;
  }
  return role === 'teacher' || (groupid === EVERYBODY ? !module.groupmode : isIn(forum, groupid));
}

/**
 * A learner without a group gets false as soon as the forum has a group mode.
 */
export function mayStartAny(forum: OpenForum): boolean {
  const groups = forum.visitor.site.records.groups.filter(({ courseid }) => courseid === forum.module.courseid);
  return mayStart(forum, EVERYBODY) || groups.some(({ id }) => mayStart(forum, id));
}

/**
 * The group must also belong to the course of this forum. An unknown id gives false.
 */
function isIn({ visitor, module }: OpenForum, groupid: number): boolean {
  const group = visitor.site.records.groups.find(({ id }) => id === groupid);
  return group?.courseid === module.courseid && group.userids.includes(visitor.account.id);
}
