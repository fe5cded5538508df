/*
 * Checks who is told of what, by acting as several users through the site's own functions and
 * reading their notifications. The second test is one story: a discussion is begun, its news is
 * read, and an answer follows, so its steps depend on their order.
 */
import type { SiteArgs, SiteFunctionName } from '@contract/functions';
import type { SiteNotification } from '@contract/notifications';
import { type Site, createSite } from './app';
import { CHLOE, LENA, MARTA, SAMIR } from './seed/course-plans';

let site: Site;

// A new site for each test keeps the counts free of what another test did.
beforeEach(() => {
  site = createSite();
});

const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  site.control('act', { userid, function: name, args: args as Record<string, unknown> }) as Record<string, never>;
/**
 * Unread notifications by default, read ones with `read`.
 */
const list = (userid: number, read = false) =>
  act(userid, 'core_notification_get_notifications', { read, from: 0, limit: 100 })[
    'notifications'
  ] as SiteNotification[];

test('the learner has heard of what happened, and of what she did not do herself', () => {
  expect([list(LENA).length, list(LENA, true).length]).toEqual([45, 30]);
  expect(list(LENA).some(({ useridfrom }) => useridfrom === LENA)).toBe(false);
});

test('a new discussion is told to those whom it concerns, an answer to those who follow it', () => {
  const diary = site.state.records.modules.find(({ name }) => name === 'Pond diary')!.instance;
  const options = { discussionsubscribe: true };
  const written = { forumid: diary, groupid: 1, subject: 'Two herons', message: '<p>At six.</p>', options };
  // Counted beforehand, since the seeded lists are not empty and only the difference matters.
  const before = [LENA, SAMIR, CHLOE, MARTA].map((userid) => list(userid).length);
  act(CHLOE, 'mod_forum_add_discussion', written);
  // Chloe wrote the discussion and hears nothing of it.
  expect([LENA, SAMIR, CHLOE, MARTA].map((userid, index) => list(userid).length - before[index])).toEqual([1, 0, 0, 1]);

  const [news] = list(LENA);
  expect(news).toMatchObject({ userfromfullname: 'Chloe Martin', timeread: 0 });
  expect(news.mobiletext).toContain('Two herons');
  act(LENA, 'core_notification_mark_notification_read', { notificationid: news.id });
  // Marking moves the news to the front of the list of read ones.
  expect(list(LENA, true)[0].id).toBe(news.id);
  // Samir cannot mark what was sent to Lena.
  expect(() => act(SAMIR, 'core_notification_mark_notification_read', { notificationid: news.id })).toThrow('no such');

  // The last post is the one that opened Chloe's discussion, as nothing has been posted since.
  const postid = site.state.records.forumPosts.at(-1)!.id;
  act(MARTA, 'mod_forum_add_post', { postid, subject: 'Re', message: '<p>A pair!</p>', options: {} });
  expect(list(CHLOE)[0].mobiletext).toContain('A pair!');
  // Lena was told of the discussion, but that alone does not make her follow it.
  expect(list(LENA)[0].mobiletext).not.toContain('A pair!');
});
