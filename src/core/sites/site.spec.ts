/*
 * Runs a signed-in site against a test server and checks when a read is answered from the device,
 * when the site is asked, and what becomes of failures. Each test starts the app anew and shares
 * `server`, `site` and `device` with the helpers. Most cache tests change the city behind the
 * app's back: the city that a read then returns tells which answer it came from. Time passes only
 * where a test moves it, so an answer gets old by command.
 */
import { TestBed } from '@angular/core/testing';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreScreens } from '@core/services/screens.service';
import { DeviceError } from '@platform/device-error';
import { SqlDatabases } from '@platform/sql/databases';
import { Windows } from '@platform/windows';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { MemoryDevice } from '@testing/memory-device';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import type { CoreSite } from './site';
import { CoreSiteClient } from './site-client.service';
import { CoreSitesProvider } from './sites.service';

const MINUTE = 60_000;
/**
 * The account that is signed in after the start: a read without a `userid` returns its profile.
 */
const LENA = 3;
const PROFILE = 'core_user_get_profile';
const OPTIONS = { cacheKey: 'user:profile:3' };

let server: TestSite;
let site: CoreSite;
let device: MemoryDevice;

/** The answer's city, which the test changes on the site to tell answers apart. */
const readCity = async (options: object = {}) => (await site.read(PROFILE, {}, { ...OPTIONS, ...options })).city;
const moveTo = (city: string) => server.control('write', { record: 'accounts', id: LENA, values: { city } });
/**
 * Counts what reached the site, so a read served from the device does not show up here.
 */
const countCalls = () => server.control('calls', { function: PROFILE }).length;

beforeEach(async () => {
  // Only `Date` is faked. Ages of answers move by hand, while real timers go on. It comes before
  // the start, so that whatever the app stores then already has the faked time.
  vi.useFakeTimers({ toFake: ['Date'] });
  ({ server, site, device } = await startApp([]));
});

afterEach(() => vi.useRealTimers());

// Reads that run together share the call but not the record. The third read shows that the page's
// change did not get into the stored answer either.
test('two reads at once are one call, and each gets a record of its own', async () => {
  const [first, second] = await Promise.all([site.read(PROFILE, {}, OPTIONS), site.read(PROFILE, {}, OPTIONS)]);
  first.fullname = 'changed by a page';
  expect(second.fullname).toBe('Lena Hoffmann');
  expect((await site.read(PROFILE, {}, OPTIONS)).fullname).toBe('Lena Hoffmann');
  expect(countCalls()).toBe(1);
});

test('an answer serves for five minutes, and longer when the site is not reached', async () => {
  expect(await readCity()).toBe('Linden Hill');
  moveTo('York');
  vi.advanceTimersByTime(4 * MINUTE);
  expect(await readCity()).toBe('Linden Hill');
  vi.advanceTimersByTime(2 * MINUTE);
  // The answer is six minutes old by now and would be asked for again. `preferCache` takes it all
  // the same, so the count stays at one.
  expect(await readCity({ preferCache: true })).toBe('Linden Hill');
  expect(countCalls()).toBe(1);

  server.control('drop', { function: PROFILE, when: 'before' });
  expect(await readCity()).toBe('Linden Hill');
  server.control('fail', { function: PROFILE, kind: 'maintenance' });
  expect(await readCity()).toBe('Linden Hill');
  // Being unreachable or in maintenance lets the old answer serve. A refusal is the site's own
  // word and must come through, although an old answer is still there.
  server.control('fail', { function: PROFILE, kind: 'refused', error: 'Not for you.' });
  await expect(readCity()).rejects.toMatchObject({ kind: 'refused', error: 'Not for you.' });
  expect(await readCity()).toBe('York');
});

// The mocked call moves `performance.now` from 0 to 30,000 before it fails, which makes it a long
// wait without the test taking that long. Both reads get the old city, and even the demand for new
// answers fails without another call.
test('a site that let the user wait in vain is not waited for again and again, until it answers', async () => {
  await readCity();
  moveTo('York');
  await site.invalidateWsCacheForKey(OPTIONS.cacheKey);
  const clock = vi.spyOn(performance, 'now');
  const call = vi.spyOn(TestBed.inject(CoreSiteClient), 'call').mockImplementation(async () => {
    clock.mockReturnValue(30_000);
    throw new CoreError('unreachable', '');
  });
  clock.mockReturnValue(0);
  expect([await readCity(), await readCity()]).toEqual(['Linden Hill', 'Linden Hill']);
  await expect(site.requireNewAnswers(async () => void (await readCity()))).rejects.toMatchObject({
    kind: 'unreachable',
  });
  expect(call).toHaveBeenCalledOnce();

  [clock, call].forEach((spy) => spy.mockRestore());
  // This write gets an answer, which shows that the site is back. Only then does the invalidated
  // profile lead to a call again.
  await site.write('core_user_log_view', { userid: 1 });
  expect(await readCity()).toBe('York');
});

// The first answer is one second older than the opening of the screen. That is new enough for a
// plain read, but not for `readSince`. York was read at the very moment of `opened`, so the second
// `show` takes it from the device and Hull stays unseen.
test('whoever opens a screen sees nothing older, and its parts ask no second time', async () => {
  await readCity();
  moveTo('York');
  vi.advanceTimersByTime(1000);
  const screens = TestBed.inject(CoreScreens);
  const opened = Date.now();
  const show = () => screens.read(() => screens.readSince(opened, readCity), vi.fn());
  expect([await readCity(), await show()]).toEqual(['Linden Hill', 'York']);
  moveTo('Hull');
  expect([await show(), countCalls()]).toEqual(['York', 2]);
});

test('a screen shows what is known when the site takes long, and reads again once there is something newer', async () => {
  await readCity();
  const screens = TestBed.inject(CoreScreens);
  const renew = vi.fn();
  const answers: (() => void)[] = [];
  const client = TestBed.inject(CoreSiteClient);
  // Bound before the spy takes its place, so that the mock can still pass a call on to the real
  // client.
  const call = client.call.bind(client) as () => Promise<never>;
  vi.spyOn(client, 'call').mockImplementation(async (...args) => {
    await new Promise<void>((resolve) => answers.push(resolve));
    return call(...(args as unknown as []));
  });
  // Lets the latest held call go on. As long as none has arrived, `pop` returns undefined, calling
  // it throws, and `waitFor` tries again.
  const answer = () => vi.waitFor(() => answers.pop()!());

  // The number is how often `renew` has run in all. The second York is a new answer with the same
  // content, so the count stays at 1; going back to Linden Hill is a change and makes it 2.
  for (const [town, renewals] of [
    ['York', 1],
    ['York', 1],
    ['Linden Hill', 2],
  ] as const) {
    const before = await readCity({ preferCache: true });
    moveTo(town);
    vi.advanceTimersByTime(6 * MINUTE);
    // The call is still held here, so the screen can only have got the old city.
    expect(await screens.read(readCity, renew)).toBe(before);
    await answer();
    expect(await readCity()).toBe(town);
    await vi.waitFor(() => expect(renew).toHaveBeenCalledTimes(renewals));
  }

  // A form waits, and a download beside a screen ends with what is new.
  moveTo('Hull');
  vi.advanceTimersByTime(6 * MINUTE);
  const form = readCity();
  await answer();
  expect(await form).toBe('Hull');
  moveTo('Bath');
  vi.advanceTimersByTime(6 * MINUTE);
  const cities: string[] = [];
  // The download and the preferring read both wait, while the screen between them gets Hull at
  // once. A single `answer` is enough for both.
  const download = site.requireNewAnswers(async () => void cities.push(await readCity()));
  const preferred = site.preferNewAnswers(readCity);
  expect(await screens.read(readCity, renew)).toBe('Hull');
  await answer();
  await download;
  expect([cities.at(-1), await preferred]).toEqual(['Bath', 'Bath']);
  server.reached = false;
  vi.advanceTimersByTime(6 * MINUTE);
  // Preferring new answers falls back on Bath when the site is not reached. To require them would
  // fail, as an earlier test shows.
  const old = site.preferNewAnswers(readCity);
  await answer();
  expect(await old).toBe('Bath');
});

// In each round both answers are six minutes old and one of the two calls is dropped. Only the
// record that had to come from the device may count as old, and one that was old in the first
// round is new again in the second.
test('each answer tells whether it is an old one, whatever is read beside it', async () => {
  const read = () => Promise.all([site.read(PROFILE, {}, OPTIONS), site.getConfig()]);
  const areOld = async () => (await read()).map((answer) => !!site.whyOld(answer));
  expect(await areOld()).toEqual([false, false]);
  for (const name of [PROFILE, 'tool_mobile_get_config'] as const) {
    vi.advanceTimersByTime(6 * MINUTE);
    server.control('drop', { function: name, when: 'before' });
    expect(await areOld()).toEqual([name === PROFILE, name !== PROFILE]);
  }
});

test('what was never read fails without the site', async () => {
  server.reached = false;
  await expect(readCity()).rejects.toMatchObject({ kind: 'unreachable', error: 'core.cannotconnect' });
});

test('reads from the site when the device has no room for a database', async () => {
  // Every query fails from here on, so the answer can be neither looked up nor stored. The read
  // must succeed nevertheless.
  vi.spyOn(TestBed.inject(SqlDatabases), 'query').mockRejectedValue(new DeviceError('storagefull'));
  expect(await readCity()).toBe('Linden Hill');
});

test('a full device, which cannot mark an answer as old, takes none for new', async () => {
  await readCity();
  moveTo('York');
  device.databases.isFull = true;
  // The key is a foreign one on purpose. Since the device could not note what was invalidated,
  // even the profile, only just read, must not pass for new.
  await site.invalidateWsCacheForKey('another');
  expect(await readCity()).toBe('York');
});

test('an invalidated answer is asked for again, and still there when the site is not reached', async () => {
  const invalidations = [
    () => site.invalidateWsCacheForKey('user:profile:3'),
    () => site.invalidateWsCacheForKeyStartingWith('user:'),
  ];
  for (const [index, invalidate] of invalidations.entries()) {
    await readCity();
    moveTo(`Town ${index}`);
    // Near misses: a whole key that merely begins like the stored one, and a beginning that
    // differs in its last character. Neither may touch the stored answer.
    await site.invalidateWsCacheForKey('user:profile:30');
    await site.invalidateWsCacheForKeyStartingWith('user:profile:4');
    expect(await readCity()).not.toBe(`Town ${index}`);
    await invalidate();
    // The failed read must leave the answer in place and still marked as old, or the read after it
    // would not ask for the new town.
    server.reached = false;
    expect(await readCity()).not.toBe(`Town ${index}`);
    server.reached = true;
    expect(await readCity()).toBe(`Town ${index}`);
  }
});

test('an answer that got stale on its way serves offline, but never in place of a newer one', async () => {
  const answers: ((city: string) => void)[] = [];
  const call = vi.spyOn(TestBed.inject(CoreSiteClient), 'call');
  call.mockImplementation(() => new Promise((resolve) => answers.push((city) => resolve({ city } as never))));
  const startReading = async (cacheKey: string) => {
    const city = readCity({ cacheKey });
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    // The promise travels inside an object. Returned bare, it would be awaited by the async
    // function, which could then not end before the answer is given.
    return { city, answer: answers.pop()! };
  };
  const early = await startReading('a');
  const alone = await startReading('b');
  await Promise.all(['a', 'b'].map((key) => site.invalidateWsCacheForKey(key)));
  // Starts after the invalidation, so it may not join the early call for the same key and makes
  // one of its own. It is answered first, and the early answer arriving later must not replace it.
  const late = await startReading('a');
  late.answer('New town');
  early.answer('Old town');
  alone.answer('Old town');
  expect(await Promise.all([early.city, alone.city, late.city])).toEqual(['Old town', 'Old town', 'New town']);

  call.mockRejectedValue(new CoreError('unreachable', ''));
  expect(await readCity({ cacheKey: 'a' })).toBe('New town');
  expect(await readCity({ cacheKey: 'b' })).toBe('Old town');
});

test('answers of other parameters are other answers, unless the cache key alone counts', async () => {
  const read = (userid: number, getCacheUsingCacheKey: boolean) =>
    site.read(PROFILE, { userid }, { cacheKey: 'user:profile', getCacheUsingCacheKey });
  expect((await read(LENA, false)).id).toBe(LENA);
  expect((await read(1, false)).id).toBe(1);
  // From here the parameters no longer count. The read for user 1 gets Lena's record, although the
  // one of user 1 was read under the same key just before.
  expect((await read(LENA, true)).id).toBe(LENA);
  expect((await read(1, true)).id).toBe(LENA);
});

// All three calls reach the site, but the two with the same id leave one view between them. The
// third goes without that id and adds the second view.
test('a write is never answered from the cache, and its callid makes the site do it once', async () => {
  await site.write('core_user_log_view', { userid: 1 }, { callid: 'view-1' });
  await site.write('core_user_log_view', { userid: 1 }, { callid: 'view-1' });
  await site.write('core_user_log_view', { userid: 1 });
  expect(server.control('calls', { function: 'core_user_log_view' })).toHaveLength(3);
  expect(server.control('read', { record: 'views' })).toHaveLength(2);
});

test('what is decided again once it was changed elsewhere is done again, though no answer had come at first', async () => {
  const name = 'core_message_mark_user_blocked';
  const block = () => site.write(name, { userid: 1, blocked: true });
  const isBlocked = () =>
    server.state.records.acquaintances.some((one) => one.userid === LENA && one.otherid === 1 && one.isBlocked);
  // The site does the work and only its answers get lost. It takes two losses, because the client
  // sends a call again by itself, with the same id, when the connection breaks.
  server.control('drop', { function: name, when: 'after', times: 2 });
  await expect(block()).rejects.toMatchObject({ kind: 'unreachable' });
  server.control('act', { userid: LENA, function: name, args: { userid: 1, blocked: false } });
  // This must go out with a new id. With the first one the site would just repeat its old answer,
  // and the user would stay unblocked.
  await block();
  expect(isBlocked()).toBe(true);
});

test('a session that ended is told once, and again when the next one ends', async () => {
  const expired = vi.fn();
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.SESSION_EXPIRED, expired, site.getId());
  // Three calls fail side by side, so that the listener would be called three times if each
  // failure told of the ended session.
  const fail = () =>
    Promise.allSettled([readCity(), site.write('core_user_log_view', {}), site.write('core_user_log_view', {})]);

  server.control('expire', { userid: LENA, what: 'token' });
  expect(await fail()).toMatchObject(Array(3).fill({ reason: { kind: 'session' } }));
  expect(expired).toHaveBeenCalledTimes(1);

  const fields = { ...DEMO_ACCOUNTS.learner, service: 'mobile_app' };
  const { token } = await TestBed.inject(CoreSiteClient).requestToken(server.address, fields);
  await TestBed.inject(CoreSitesProvider).updateSiteTokenBySiteId(site.getId(), token!);
  // Goes through with the new token. The end of the next session is then news again, and the count
  // rises to 2.
  await site.write('core_user_log_view', {});
  server.control('expire', { userid: LENA, what: 'token' });
  await fail();
  expect(expired).toHaveBeenCalledTimes(2);
});

test('what the user was doing goes on once they have signed in again', async () => {
  server.control('expire', { userid: LENA, what: 'token' });
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.SESSION_EXPIRED, () => {
    const signIn = async () => {
      const fields = { ...DEMO_ACCOUNTS.learner, service: 'mobile_app' };
      const { token } = await TestBed.inject(CoreSiteClient).requestToken(server.address, fields);
      await TestBed.inject(CoreSitesProvider).updateSiteTokenBySiteId(site.getId(), token!);
      return true;
    };
    // Hands over the promise of the sign-in while the event is being told. The read and the write
    // wait for it and are then done with the new token, which leaves exactly one view.
    site.waitFor(CoreEventsProvider.SESSION_EXPIRED, signIn());
  });
  await Promise.all([readCity(), site.write('core_user_log_view', { userid: 1 })]);
  expect(server.control('read', { record: 'views' })).toHaveLength(1);
});

test('what the site refuses is told in no other account to which its user has gone meanwhile', async () => {
  server.control('fail', { function: 'core_user_log_view', times: 2 });
  const call = () => site.write('core_user_log_view', {}).catch((error: unknown) => error);
  expect(CoreError.isKnown(await call())).toBe(false);
  // Not awaited yet: the user must leave the account while the call is still on its way. `call`
  // turns a rejection into a value, so the error can be looked at afterwards.
  const refused = call();
  await TestBed.inject(CoreSitesProvider).logout();
  expect(await refused).toMatchObject({ kind: 'refused' });
  expect(CoreError.isKnown(await refused)).toBe(true);
});

test('tells that the policy waits, and that a user was deleted', async () => {
  const heard: unknown[] = [];
  const events = TestBed.inject(CoreEventsProvider);
  events.on(CoreEventsProvider.SITE_POLICY_NOT_AGREED, (data) => heard.push(data));
  events.on(CoreEventsProvider.USER_DELETED, (data) => heard.push(data));
  const siteId = site.getId();

  await expect(site.read(PROFILE, { userid: 6 })).rejects.toMatchObject({ errorcode: 'userdeleted' });
  server.control('write', { record: 'accounts', id: LENA, values: { policyaccepted: false } });
  await expect(readCity()).rejects.toMatchObject({ kind: 'policy' });
  // In the order of the two failures: the deleted user comes with the parameters of the read, the
  // policy with the id of the site alone.
  expect(heard).toEqual([{ params: { userid: 6 }, siteId }, { siteId }]);
});

test('opens pages of the site signed in, and any other address as it is', async () => {
  const opened: string[] = [];
  const window = { closed: Promise.resolve(), close: () => {} };
  const windows = TestBed.inject(Windows);
  vi.spyOn(windows, 'open').mockImplementation(async (address) => (opened.push(address), window));
  // Gets the address as a promise, for a window that opens before the address is known. Awaiting
  // it puts plain texts into `opened` from both ways of opening.
  vi.spyOn(windows, 'openLater').mockImplementation(async (address) => (opened.push(await address), window));

  const page = `${server.address}/course/view.php?id=2`;
  await site.openInBrowserWithAutoLoginIfSameSite(page);
  await site.openInBrowserWithAutoLoginIfSameSite('https://elsewhere.example/');
  server.reached = false;
  // Without the site there is no key for signing in, so the page opens under its own address.
  await site.openInBrowserWithAutoLoginIfSameSite(page);
  expect(opened).toEqual([
    expect.stringContaining(`${server.address}/login/window?key=`),
    'https://elsewhere.example/',
    page,
  ]);
});
