/*
 * Builds the forum records that a school starts with from the plans in `FORUMS`. Each plan leads
 * to a module, each talk to a discussion, and its text and answers to posts. New ids are the
 * length of the growing list plus one, so a record must be pushed before the next id is taken. The
 * groups and enrolments of the school have to exist before, while pictures go straight into its
 * files.
 */
import { moduleContext } from '../../files';
import type { Module } from '../../records/courses';
import type { School } from '../../seed/courses';
import { drawCover } from '../../seed/pictures';
import { concerned } from './news';
import { EVERYBODY, type ForumRecords, type StoredPost } from './records';
import { type Answer, FORUMS, type ForumPlan, type Talk } from './talks';

const HOUR = 60 * 60;
const MEGABYTE = 1024 * 1024;
/** What is older everybody has read, in hours. */
const READ = 5;

export function seedForums(school: School): ForumRecords {
  const records: ForumRecords = { forums: [], forumDiscussions: [], forumPosts: [] };
  for (const plan of FORUMS) {
    const module = findOrAdd(school, plan);
    const { type = 'general', istracked = true } = plan;
    records.forums.push({ instance: module.instance, type, istracked, maxbytes: 5 * MEGABYTE, maxattachments: 3 });
    plan.talks.forEach((talk) => addTalk(school, records, module, talk));
  }
  return records;
}

/**
 * Only a plan with a section makes a new lesson. Otherwise `about` and `groupmode` of the plan are
 * not used.
 */
function findOrAdd(school: School, { section, name, about, groupmode }: ForumPlan): Module {
  return section
    ? school.addLesson(school.findSection(section), { type: 'forum', name, about, groupmode })
    : school.findLesson(name);
}

function addTalk(school: School, records: ForumRecords, module: Module, talk: Talk): void {
  const { subject, by, hoursAgo, text, group, pinned = false, locked = false, pictures = {}, answers = [] } = talk;
  const id = records.forumDiscussions.length + 1;
  // A missing name and one that fits no group both give `EVERYBODY`.
  const groupid = school.records.groups.find(({ name }) => name === group)?.id ?? EVERYBODY;
  const subscribers = concerned(school.records, module.courseid, groupid);
  records.forumDiscussions.push({ id, instance: module.instance, groupid, pinned, locked, subscribers });
  const first = addPost(school, records, { discussionid: id, parent: 0, subject }, [by, hoursAgo, text, answers]);
  for (const [filename, motif] of Object.entries(pictures)) {
    school.files.all.push({
      contextid: moduleContext(module.id),
      component: 'mod_forum',
      area: 'attachment',
      itemid: first,
      filepath: '/',
      filename,
      mimetype: 'image/svg+xml',
      timemodified: school.now - hoursAgo * HOUR,
      content: new TextEncoder().encode(drawCover(motif, '#d9e2ec')),
    });
  }
}

/** Gives its id. */
function addPost(
  school: School,
  records: ForumRecords,
  place: Pick<StoredPost, 'discussionid' | 'parent' | 'subject'>,
  [userid, hoursAgo, text, answers = []]: Answer,
): number {
  const id = records.forumPosts.length + 1;
  // Enrolments span all courses, so one user can occur several times. The `Set` below keeps each
  // reader once.
  const readers = hoursAgo > READ ? school.records.enrolments.map((enrolment) => enrolment.userid) : [userid];
  const created = school.now - Math.round(hoursAgo * HOUR);
  records.forumPosts.push({ id, ...place, userid, message: text, created, readers: [...new Set(readers)] });
  // Only the first post has parent 0, so "Re: " is added once and deeper answers take the subject
  // over unchanged.
  const subject = place.parent ? place.subject : `Re: ${place.subject}`;
  // The post is pushed before its answers, as they need its id for `parent`.
  answers.forEach((answer) => addPost(school, records, { ...place, parent: id, subject }, answer));
  return id;
}
