/*
 * Drives stored work against a test site, from the submit until the site has taken or refused it.
 * Each test starts the app anew with the sync feature and a small wish feature, then cuts the
 * connection in one of two ways: through the `online` signal, or by a site that fails, delays or
 * drops its answers. What came of it is read from three places: the rows on the device, the calls
 * that the site counted and the completions it holds. Comparing the last two shows whether
 * something was sent twice or carried out twice.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreToast } from '@core/services/toast.service';
import type { CoreSite } from '@core/sites/site';
import { loadCode } from '@platform/load-code';
import { Network } from '@platform/network';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { READ, TICK, Wishes, wishFeature } from '@testing/wishes';
import { CoreSyncProvider } from './sync.service';
import { syncFeature } from './sync.feature';
import { CoreUnsentList } from './unsent-list.service';

const [FROGS, BOOK] = [4, 7];
/**
 * Shared by the tests of this file, and some leave it at false. So it is set back before each
 * start.
 */
const online = signal(true);

let server: TestSite;
let site: CoreSite;
let restart: () => Promise<CoreSite>;

beforeEach(async () => {
  online.set(true);
  const providers = [{ provide: Network, useValue: { online, limited: signal(false) } }];
  ({ server, site, restart } = await startApp([syncFeature, wishFeature], { providers }));
});

/**
 * Injected at each call instead of kept, so that it also serves after `restart`.
 */
const wishes = () => TestBed.inject(Wishes);
const wish = (cmid: number, done = true) => wishes().submit({ cmid, done });
/**
 * Looks at the whole account, not at one item. A row that the site has taken does not count, even
 * while it is still stored.
 */
const isKept = async () => (await TestBed.inject(CoreUnsentList).read(site.getId())).length > 0;
/**
 * Calls that were refused or whose answer was lost count as well, so the length tells how often
 * something was sent.
 */
const calls = () => server.control('calls', { function: TICK }) as object[];
const completions = () => server.state.records.completions.map(({ moduleid }) => moduleid);

test('work goes to the site at once, and takes the place of what waited', async () => {
  server.reached = false;
  expect(await wish(FROGS, false)).toBe(false);
  expect(await isKept()).toBe(true);

  server.reached = true;
  expect(await wish(FROGS)).toBe(true);
  // The second wish has the same key as the first and replaced its row. Nothing is left to send,
  // so `syncStored` answers false.
  expect([await isKept(), await wishes().syncStored(FROGS)]).toEqual([false, false]);
  expect(completions()).toEqual([FROGS]);
});

test('the user hears where the work is now, and nothing of what leaves later by itself', async () => {
  const tell = vi.spyOn(TestBed.inject(CoreToast), 'tell');
  server.reached = false;
  await wish(FROGS);
  server.reached = true;
  await wishes().syncAll(site.getId());
  await wish(BOOK);
  expect(tell.mock.calls.map(([text]) => text)).toEqual(['core.datastoredoffline', 'core.saved']);
});

test('whoever discards what may have arrived hears that, and open pages read its item anew', async () => {
  // The site does the work, but its answer is lost twice, which uses up the tries of one submit.
  // So FROGS may have arrived, while BOOK, written offline, has not left at all.
  server.control('drop', { function: TICK, when: 'after', times: 2 });
  await wish(FROGS);
  online.set(false);
  await wish(BOOK);
  await restart();
  const [tell, synced] = [vi.spyOn(TestBed.inject(CoreToast), 'tell'), vi.fn()];
  TestBed.inject(CoreEventsProvider).on(Wishes.AUTO_SYNCED, synced);
  const [frogs, book] = await TestBed.inject(CoreUnsentList).read(site.getId());
  await book.discard();
  expect([tell.mock.calls, synced.mock.calls]).toMatchObject([[], [[{ id: BOOK }]]]);
  await frogs.discard();
  expect(tell.mock.calls.map(([text]) => text)).toEqual(['core.discardedhere']);
  expect(await isKept()).toBe(false);
});

test('what the site refuses is not kept', async () => {
  server.control('fail', { function: TICK, error: 'Too late.' });
  await expect(wish(FROGS)).rejects.toMatchObject({ error: 'Too late.' });
  expect(await isKept()).toBe(false);
});

test('a lost answer leads to one call of the site, also after a restart', async () => {
  server.control('drop', { function: TICK, when: 'after', times: 2 });
  expect(await wish(FROGS)).toBe(false);
  // Emptied so that a second execution would show. The repeated call carries the same `callid`, so
  // the site answers without doing the work again.
  server.state.records.completions = [];

  await restart();
  expect(await wishes().syncStored(FROGS)).toBe(true);
  // Two calls without an answer before the restart, and one after it.
  expect(calls()).toHaveLength(3);
  expect(completions()).toEqual([]);
});

test('work that is refused later waits for its user, and the rest arrives', async () => {
  online.set(false);
  await wish(FROGS);
  await wish(BOOK);
  const synced = vi.fn();
  TestBed.inject(CoreEventsProvider).on(Wishes.AUTO_SYNCED, synced);

  online.set(true);
  server.control('fail', { function: TICK, error: 'Too late.' });
  await wishes().syncAll(site.getId());
  expect(completions()).toEqual([BOOK]);
  // A refusal is news for the open pages just as a success is: one event for FROGS, one for BOOK.
  expect(synced).toHaveBeenCalledTimes(2);
  const warnings = await TestBed.inject(CoreSyncProvider).getWarnings('Wishes', FROGS, site.getId());
  expect(warnings).toEqual(['core.workrefused']);
  expect(await isKept()).toBe(true);

  await wishes().syncAll(site.getId());
  const [refused] = await wishes().getRefused(FROGS);
  // Still the two calls from before: the second `syncAll` passes over the refused row, which waits
  // for its user.
  expect([calls().length, refused.reason]).toEqual([2, 'Too late.']);
  synced.mockClear();
  await refused.sendAgain();
  expect(synced).toHaveBeenCalledOnce();
  expect(completions()).toEqual([BOOK, FROGS]);
  expect([await isKept(), await wishes().getRefused(FROGS)]).toEqual([false, []]);
});

test('the pages hear of what has left, though what comes after it does not', async () => {
  class List extends Wishes {
    /**
     * Puts both wishes under one item, so that they leave one after the other in a single queue.
     */
    override getSyncId(): number {
      return 1;
    }
  }
  const list = TestBed.runInInjectionContext(() => new List());
  online.set(false);
  await list.submit({ cmid: FROGS, done: true });
  await list.submit({ cmid: BOOK, done: true });
  const synced = vi.fn();
  const events = TestBed.inject(CoreEventsProvider);
  events.on(Wishes.AUTO_SYNCED, synced);
  // The site begins to fail only once the first row has left, so the second one meets the 503.
  events.on(CoreEventsProvider.WORK_SENT, () => server.control('fail', { function: TICK, status: 503 }));

  online.set(true);
  await expect(list.syncAll(site.getId())).rejects.toThrow();
  // `syncAll` does not get as far as its own event when the item fails. This one comes from
  // `sendStored`, which tells of the last row sent before it throws again.
  expect([completions().length, synced.mock.calls.length]).toEqual([1, 1]);
  expect(await list.getStored(1)).toHaveLength(1);
});

test('sent work stays until its item was read anew', async () => {
  server.control('fail', { function: READ, status: 503 });
  expect(await wish(FROGS)).toBe(true);
  // An empty answer has no error and so means taken. The row remains because reading the item
  // failed.
  expect(await wishes().getStored(FROGS)).toMatchObject([{ cmid: FROGS, answer: {} }]);
  expect(await isKept()).toBe(false);
  await wishes().syncAll(site.getId());
  expect([await wishes().getStored(FROGS), calls().length]).toEqual([[], 1]);
});

test('what is written while the row before it is on its way leaves, too', async () => {
  server.control('delay', { function: TICK, milliseconds: 200 });
  const sending = wish(FROGS);
  // The first row has to be stored before `postpone` replaces it, or the two would not overlap.
  await vi.waitFor(async () => expect(await wishes().getStored(FROGS)).toHaveLength(1), { interval: 5 });
  await wishes().postpone({ cmid: FROGS, done: false });
  await sending;
  // The late answer belongs to the first `callid`. The row now has another one, so the update
  // finds nothing and the newer words still wait.
  expect(await wishes().getStored(FROGS)).toMatchObject([{ done: false, answer: null }]);
  await wishes().syncAll(site.getId());
  expect(server.state.records.completions).toMatchObject([{ moduleid: FROGS, state: 0 }]);
  expect(await wishes().getStored(FROGS)).toEqual([]);
});

test('whoever comes while work is on its way hears once it has left', async () => {
  server.control('delay', { function: TICK, milliseconds: 200 });
  const sending = wish(FROGS);
  await vi.waitFor(async () => expect(await wishes().getStored(FROGS)).toHaveLength(1));
  // True although the other caller sent it: what arrived during the wait counts too, and the site
  // got one call.
  expect(await wishes().syncStored(FROGS)).toBe(true);
  expect(await sending).toBe(true);
  expect([await wishes().syncStored(FROGS), calls().length]).toEqual([false, 1]);
});

test('without a network nothing counts as synchronised, also when nothing waits', async () => {
  const synced = () => TestBed.inject(CoreSyncProvider).getSyncTime('Wishes', FROGS, site.getId());
  online.set(false);
  await wishes().syncStored(FROGS);
  expect(await synced()).toBe(0);
  online.set(true);
  await wishes().syncStored(FROGS);
  expect(await synced()).toBeGreaterThan(0);
});

test('an item waits until the last page that holds it is done', async () => {
  online.set(false);
  await wish(FROGS);
  online.set(true);
  const ends = [wishes().hold(FROGS), wishes().hold(FROGS)];
  for (const end of ends) {
    await wishes().syncAll(site.getId());
    expect(completions()).toEqual([]);
    await expect(wishes().syncStored(FROGS)).rejects.toMatchObject({ error: 'core.errorsyncblocked' });
    end();
    // A second call of the same end does nothing. Otherwise the first page could also release the
    // hold of the other.
    end();
  }
  await wishes().syncAll(site.getId());
  expect(completions()).toEqual([FROGS]);
});

test('whoever asks for what leaves already gets its answer, and can wait for it', async () => {
  online.set(false);
  await wish(FROGS);
  online.set(true);
  server.control('delay', { function: TICK, milliseconds: 50 });
  const asked = [wishes().syncStored(FROGS), wishes().syncStored(FROGS)];
  await wishes().waitForSync(FROGS);
  // `completions()` is evaluated before the two promises are awaited, so it shows that
  // `waitForSync` alone waited long enough.
  expect([completions(), await Promise.all(asked), calls().length]).toEqual([[FROGS], [true, true], 1]);
});

test('the user hears once of all that was refused, in the account that wrote it', async () => {
  const show = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  const sync = TestBed.inject(CoreSyncProvider);
  await sync.addWarning('Wishes', FROGS, 'First', site.getId());
  await sync.addWarning('Wishes', FROGS, 'Second', site.getId());
  await sync.addWarning('Wishes', BOOK, 'Third', site.getId());
  // Another account has no warnings here, and asking for it must not use up those of this one.
  await wishes().showWarnings(FROGS, 'other site');
  expect(show).not.toHaveBeenCalled();
  await wishes().showWarnings(FROGS);
  await wishes().showWarnings(FROGS);
  expect(show).toHaveBeenCalledExactlyOnceWith('<p>First</p><p>Second</p>');
});

test.each([
  { name: 'the network is back', cut: () => online.set(false), back: () => online.set(true) },
  { name: 'the site answers again', cut: () => (server.reached = false), back: () => (server.reached = true) },
])('stored work leaves within ten seconds after $name', async ({ cut, back }) => {
  // Loading takes real time.
  await loadCode(() => import('./unsent-work.task'));
  // The faked clock also moves on with real time, so that code waiting on a timer outside `pass`
  // does not hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const pass = async (milliseconds: number) => {
    // Lets effects see a changed signal before the clock moves.
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(milliseconds);
  };
  const init = TestBed.inject(CoreInitDelegate);
  init.executeInitHandlers();
  init.firstPageShown();
  // Gives the work of the start time to run before the connection is cut.
  await pass(5000);

  cut();
  await wish(FROGS);
  await pass(5000);
  expect(completions()).toEqual([]);
  back();
  await pass(10_000);
  expect(completions()).toEqual([FROGS]);
});
