/*
 * Checks who may start, read and answer discussions in the seeded forums. The tests call the site
 * functions as a given user and compare the outcome with the records behind them. They write to
 * those records, so each one begins with a new site, and the helpers read the current site
 * whenever they are called.
 */
import type { SiteArgs, SiteFunctionName } from '@contract/functions';
import { type Site, createSite } from '../../app';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';

/**
 * The first two have to match the ids of the seeded groups.
 */
const [NORTH, SOUTH, ALL] = [1, 2, -1];
/**
 * Looked up by exact name in the seeded modules; a forum renamed there makes forumOf throw.
 */
const [DIARY, FIELD_NOTES, TEA] = ['Pond diary', 'Field notes of our groups', 'Tea and chapters'];

let site: Site;

beforeEach(() => {
  site = createSite();
});

/**
 * The arguments are checked against the named function, while fields of the result fit any type,
 * because never is assignable to all of them. A refusal arrives as a thrown error, on which the
 * toThrow checks rely.
 */
const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  site.control('act', { userid, function: name, args: args as Record<string, unknown> }) as Record<string, never>;
const forumOf = (name: string) =>
  site.state.records.modules.find((module) => module.modname === 'forum' && module.name === name)!.instance;
/**
 * Asks for a first page of fifty, so the twelve discussions that the teacher sees fit into one
 * call.
 */
const discussions = (userid: number, name: string): { subject: string; discussion: number; numunread: number }[] =>
  act(userid, 'mod_forum_get_discussions', { forumid: forumOf(name), page: 0, perpage: 50 })['discussions'];
const start = (userid: number, name: string, groupid: number) =>
  act(userid, 'mod_forum_add_discussion', {
    forumid: forumOf(name),
    groupid,
    subject: 'A frog',
    message: '<p>On my boot.</p>',
    options: { discussionsubscribe: true },
  });

test.each([
  [DIARY, { [LENA]: [NORTH], [SAMIR]: [SOUTH], [MARTA]: [ALL, NORTH, SOUTH] }],
  [FIELD_NOTES, { [LENA]: [NORTH], [SAMIR]: [SOUTH], [MARTA]: [ALL, NORTH, SOUTH] }],
  [TEA, { [LENA]: [ALL], [CHLOE]: [ALL], [MARTA]: [ALL] }],
])('in “%s” each starts discussions for whom they may', (name, allowed) => {
  // Object keys come back as text, hence the Number around each userid.
  for (const [userid, groups] of Object.entries(allowed)) {
    const forumid = forumOf(name);
    // The forum without groups is tried for all alone; the other two are tried with both groups as
    // well.
    for (const groupid of name === TEA ? [ALL] : [ALL, NORTH, SOUTH]) {
      const mayStart = groups.includes(groupid);
      const rights = act(Number(userid), 'mod_forum_get_discussion_rights', { forumid, groupid });
      expect(rights).toMatchObject({ status: mayStart, canpindiscussions: Number(userid) === MARTA });
      // Read anew in each round, because the discussions started earlier in the loop stay in the
      // records.
      const count = site.state.records.forumDiscussions.length;
      if (mayStart) {
        start(Number(userid), name, groupid);
      } else {
        expect(() => start(Number(userid), name, groupid)).toThrow('You may not start this discussion.');
      }
      // Adds 1 or 0: a start that was allowed leaves one more discussion, and a refused one must
      // leave nothing behind.
      expect(site.state.records.forumDiscussions).toHaveLength(count + Number(mayStart));
    }
  }
});

test('separate groups read their own discussions and those for all', () => {
  const subjects = discussions(SAMIR, FIELD_NOTES).map(({ subject }) => subject);
  expect(subjects[0]).toBe('Dates that hold for all of us');
  expect(subjects).toContain('Who counts, who writes?');
  expect(subjects).not.toContain('Who brings the nets?');
  // Skips the first entry, since the discussion for all stands on top and would not be refused.
  // The second has to belong to the other group.
  const [, foreign] = discussions(LENA, FIELD_NOTES);
  expect(() => act(SAMIR, 'mod_forum_get_posts', { discussionid: foreign.discussion })).toThrow('another group');
  expect(discussions(MARTA, FIELD_NOTES)).toHaveLength(12);
});

test('posts count as read after a visit, and a closed discussion takes no more', () => {
  // A function, so that each use fetches the list again; a kept result would still show the old
  // count after the visit.
  const newts = () => discussions(SAMIR, DIARY).find(({ subject }) => subject.includes('newts'))!;
  expect(newts().numunread).toBe(4);
  act(SAMIR, 'mod_forum_log_discussion_view', { discussionid: newts().discussion });
  expect(newts().numunread).toBe(0);

  // Taken from the records because an answer needs the id of a post, which the list of discussions
  // in this spec does not give.
  const boot = site.state.records.forumPosts.find(({ subject }) => subject === 'Who lost a boot?')!;
  const answer = { postid: boot.id, subject: 'Re', message: '<p>Mine.</p>', options: {} };
  expect(() => act(LENA, 'mod_forum_add_post', answer)).toThrow('closed');
});
