/*
 * Runs the user service, its link and course handlers and the deletion listener in a started app
 * against a test server. The tests change the accounts of that server, cut its connection or fill
 * the device, then look at what the service still answers. Most of them turn on the stores behind
 * a name: the cached answers of the site and the users table. Work that an event sets off is not
 * awaited by whoever triggers it, so those tests poll until it is done.
 */
import { TestBed } from '@angular/core/testing';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { CoreUserHelperProvider } from './user-helper.service';
import { userFeature } from './user.feature';
import { CoreUserProvider } from './user.service';
import { USERS } from './users.table';

const BIOLOGY = 2;
const TOM = 6;

let app: TestApp;
let site: CoreSite;
let users: CoreUserProvider;

// A new app for each test, since the tests change accounts, connection and stored people.
beforeEach(async () => {
  app = await startApp([courseFeature, userFeature]);
  site = app.site;
  users = TestBed.inject(CoreUserProvider);
});

/**
 * Counts requests for a single profile. `getProfiles` and `prefetchProfiles` use another function
 * of the site and do not show up here.
 */
function profileCalls(): number {
  return app.server.state.calls.of('core_user_get_profile').length;
}

test('a profile is known without a network once it was seen or prefetched', async () => {
  expect(await users.getProfile(MARTA, BIOLOGY)).toMatchObject({ fullname: 'Marta Lindqvist', roles: [{}] });
  // Tom has left the school.
  await users.prefetchProfiles([SAMIR, SAMIR, TOM, 0], BIOLOGY);
  // Of the list above, 4, 4, 6 and 0, the service asks for 4 and 6 only: a Set drops the repeated
  // id and a filter the 0.
  app.server.reached = false;
  expect(await users.getProfile(MARTA, BIOLOGY)).toMatchObject({ fullname: 'Marta Lindqvist', roles: [{}] });
  expect(await users.getProfile(SAMIR)).toMatchObject({ fullname: 'Samir Haddad', interests: 'Football, baking' });
  // Nothing is stored for Chloe, so `getProfile` has no copy to fall back on and passes the error
  // on. `prefetchProfiles` swallows refusals but not a lost connection.
  await expect(users.getProfile(CHLOE)).rejects.toMatchObject({ kind: 'unreachable' });
  await expect(users.prefetchProfiles([CHLOE])).rejects.toMatchObject({ kind: 'unreachable' });
});

test('whoever needs only a name takes the stored copy, also one of the previous app', async () => {
  await users.getProfile(SAMIR);
  // A row with a name and a picture but no `profile`. Reading it must still give a record with an
  // empty list of `customfields`, as expected below.
  await site.getDb().insertRecord(USERS.name, { id: CHLOE, fullname: 'Chloe M.', profileimageurl: 'old.png' });
  // Otherwise a cached answer could also leave the number of calls unchanged, and the test would
  // not show that the stored copy was used.
  await users.invalidateUserCache(SAMIR);
  const calls = profileCalls();
  expect(await users.getProfile(SAMIR, undefined, true)).toMatchObject({ fullname: 'Samir Haddad' });
  expect(await users.getProfile(CHLOE, undefined, true)).toMatchObject({ fullname: 'Chloe M.', customfields: [] });
  expect(profileCalls()).toBe(calls);
  // Without `acceptStored` the site comes first, so its full name wins over the stored 'Chloe M.'.
  expect(await users.getProfile(CHLOE)).toMatchObject({ fullname: 'Chloe Martin' });
});

// Each row has the wording, the arguments of the failed call and the ids that remain besides
// Marta. The first usable form decides: `userid: SAMIR` wins over `userids`, but `userid: 0` is
// passed over and Chloe, first in `userids`, goes. An empty `userids` ends the search and nobody
// goes, whereas an empty `values` lets `userlist` decide.
test.each<[string, Record<string, unknown>, number[]]>([
  ['by id', { userid: SAMIR, userids: [CHLOE] }, [CHLOE]],
  ['first of a list', { userid: 0, userids: [CHLOE, SAMIR] }, [SAMIR]],
  ['in an empty list, whatever follows', { userids: [], userlist: [{ userid: SAMIR }] }, [SAMIR, CHLOE]],
  ['by a field', { field: 'id', values: [`${SAMIR}`] }, [CHLOE]],
  ['among records', { field: 'id', values: [], userlist: [{ userid: CHLOE }] }, [SAMIR]],
  ['by no usable id', { userid: -1 }, [SAMIR, CHLOE]],
])('a deleted user that the site was asked for %s is forgotten', async (_, params, left) => {
  await users.prefetchProfiles([SAMIR, CHLOE, MARTA]);
  const events = TestBed.inject(CoreEventsProvider);
  events.trigger(CoreEventsProvider.USER_DELETED, { params }, site.getId());
  // Where nobody is to be forgotten there is no change to wait for. Marta's event, triggered
  // second, gives one: the wait below ends when she is gone, and only then are the remaining ids
  // compared.
  events.trigger(CoreEventsProvider.USER_DELETED, { params: { userid: MARTA } }, site.getId());
  const findIds = async () => (await site.getDb().getAllRecords<{ id: number }>(USERS.name)).map(({ id }) => id);
  await vi.waitFor(async () => expect(await findIds()).not.toContain(MARTA));
  expect(await findIds()).toEqual(left);
});

test('somebody whom the site has deleted is gone without a network, too', async () => {
  // These two reads leave Samir under two cache keys, that of his profile and that of the list,
  // and in the users table. A copy left in one of them would let a read below succeed.
  await users.getProfile(SAMIR);
  await users.prefetchProfiles([SAMIR, MARTA]);
  // Accounts stand in the order of their ids, which start at 1: id 4 is at index 3.
  app.server.state.records.accounts[SAMIR - 1].deleted = true;
  await expect(users.logView(SAMIR)).rejects.toMatchObject({ errorcode: 'userdeleted' });
  app.server.reached = false;
  // The listener loads its code before it forgets anybody, so this can still succeed for a moment
  // after `logView` has failed.
  await vi.waitFor(() => expect(users.getProfile(SAMIR)).rejects.toMatchObject({ kind: 'unreachable' }));
  await expect(users.prefetchProfiles([SAMIR, MARTA])).rejects.toMatchObject({ kind: 'unreachable' });
  // Forgetting Samir drops the cached list that held Marta too, but her own row in the table stays
  // and answers here.
  expect(await users.getProfile(MARTA)).toMatchObject({ fullname: 'Marta Lindqvist' });
});

test('who is gone has a word in place of a name', async () => {
  app.server.state.records.accounts[SAMIR - 1].deleted = true;
  // The 0 gets no entry at all: only ids above 0 count as unknown and receive the word.
  const people = await users.getProfiles([MARTA, SAMIR, 0]);
  expect([...people].map(([id, { fullname }]) => [id, fullname])).toEqual([
    [MARTA, 'Marta Lindqvist'],
    [SAMIR, 'core.unknown'],
  ]);
});

test('whom nobody knows while the site does not answer has that word, too, and gets the name later', async () => {
  await users.getProfile(MARTA);
  const findNames = async () => [...(await users.getProfiles([MARTA, SAMIR])).values()].map(({ fullname }) => fullname);
  app.server.reached = false;
  expect(await findNames()).toEqual(['Marta Lindqvist', 'core.unknown']);
  app.server.reached = true;
  // This works because `getProfiles` stores what the site answered before it fills in the word. A
  // stored 'core.unknown' would count as known and keep the site from being asked again.
  expect(await findNames()).toEqual(['Marta Lindqvist', 'Samir Haddad']);
});

test('a device that is full shows what the site has', async () => {
  // Storing now fails, which `tryToStore` turns into a warning in the log.
  app.device.databases.isFull = true;
  expect([...(await users.getProfiles([SAMIR])).keys()]).toEqual([SAMIR]);
});

test('the participants come page by page to the last one', async () => {
  const { accounts, enrolments } = app.server.state.records;
  // Ids 100 to 139 add 40 pupils to the 4 participants whom the course has already.
  for (let id = 100; id < 140; id++) {
    accounts.push({ ...accounts[SAMIR - 1], id, firstname: `Pupil ${id}` });
    enrolments.push({ courseid: BIOLOGY, userid: id, role: 'student' });
  }
  const ids = new Set<number>();
  const pages = [];
  let canLoadMore = true;
  while (canLoadMore) {
    const page = await users.getCourseParticipants(BIOLOGY, ids.size);
    page.participants.forEach(({ id }) => ids.add(id));
    pages.push(page.participants.length);
    ({ canLoadMore } = page);
  }
  // The offsets were 0, 20 and 40. After the third page 40 + 4 < 44 is false, so the loop ends
  // without asking for an empty page.
  expect(pages).toEqual([20, 20, 4]);
  // Somebody who came on two pages would count only once in the set.
  expect(ids.size).toBe(44);
});

test('the course page has a tab with the participants, where the site shows them', async () => {
  const options = TestBed.inject(CoreCourseOptionsDelegate);
  const tabs = async (id: number, participants: boolean) =>
    (await options.getHandlersForCourse({ id, navOptions: { participants } })).map(({ data }) => data.title);
  expect(await tabs(BIOLOGY, true)).toEqual(['core.user.participants']);
  expect(await tabs(BIOLOGY + 1, false)).toEqual([]);
});

test.each([
  ['/user/view.php?id=4&course=2', 'CoreUserProfilePage', { userId: SAMIR, courseId: BIOLOGY }],
  ['/user/profile.php?id=4', 'CoreUserProfilePage', { userId: SAMIR }],
  ['/user/index.php?id=2', 'CoreUserParticipantsPage', { courseId: BIOLOGY }],
])('the address %s opens %s', async (path, page, params) => {
  const pushOnce = vi.fn();
  const nav = { pushOnce } as unknown as CoreNavController;
  const helper = TestBed.inject(CoreContentLinksHelperProvider);
  await helper.handleLink(app.server.address + path, nav);
  expect(pushOnce).toHaveBeenCalledWith(page, params);
  // This path also ends in `/user/index.php?id=2`, so a pattern that accepted that piece anywhere
  // would wrongly open the participants.
  expect(await helper.handleLink(`${app.server.address}/grade/report/user/index.php?id=2`)).toBe(false);
});

test('an own picture is that of the site information, too', async () => {
  const form = new FormData();
  form.set('itemid', '0');
  form.set('file', new File(['…'], 'me.png', { type: 'image/png' }));
  const { itemid } = await site.upload(form, fetch);
  // Puts the profile with the old picture into the cache. The read after the change shows the new
  // one only because `updatePicture` outdates the answers under the prefix of the users.
  await users.getProfile(LENA);
  await users.updatePicture(itemid, undefined, site.getId(), 'own');
  const { profileimageurl } = await users.getProfile(LENA);
  expect(profileimageurl).toContain('picture.png');
  expect(site.getInfo()!.userpictureurl).toBe(profileimageurl);
});

test('lines of a profile are empty when there is nothing to show', () => {
  const helper = TestBed.inject(CoreUserHelperProvider);
  expect(helper.formatAddress('', '', '')).toBe('');
  expect(helper.formatAddress('', 'Linden Hill', 'GB')).toBe('Linden Hill, GB');
  expect(helper.formatRoleList()).toBe('');
  // A role without a name of its own is shown by a translation key made from its `shortname`;
  // 'Guide' is taken as it is.
  expect(
    helper.formatRoleList([
      { shortname: 'student', name: '' },
      { shortname: 'guide', name: 'Guide' },
    ]),
  ).toBe('core.user.student, Guide');
});
