import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { Network } from '@platform/network';
import { TabOwner, type TabState } from '@platform/tab-owner';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { CoreCronDelegate, type CoreCronHandler } from './cron-delegate.service';

const MINUTE = 60_000;

const network = { online: signal(true), limited: signal(false) };
const tab = { state: signal<TabState>('owner'), whenOwner: async () => {} };
let device: MemoryDevice;

function handler(name: string, more: Partial<CoreCronHandler> = {}) {
  const execute = vi.fn<CoreCronHandler['execute']>(async () => {});
  return { name, getInterval: () => MINUTE, ...more, execute };
}

/** Lets the time pass, with all that happens meanwhile. */
async function pass(milliseconds: number): Promise<void> {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(milliseconds);
}

function startApp(): void {
  const providers = [
    { provide: Network, useValue: network },
    { provide: TabOwner, useValue: tab },
  ];
  device.startApp([], { providers });
}

/** Registers the tasks, and shows the first page. */
async function start(...handlers: CoreCronHandler[]): Promise<CoreCronDelegate> {
  const cron = TestBed.inject(CoreCronDelegate);
  handlers.forEach((each) => cron.register(each));
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await pass(5000);
  return cron;
}

beforeEach(async () => {
  network.online.set(true);
  network.limited.set(false);
  tab.state.set('owner');
  device = new MemoryDevice();
  startApp();
  await storeAccount('one');
  await storeAccount('two');
  await storeAccount('logged out', '', '');
  vi.useFakeTimers();
});

afterEach(() => vi.useRealTimers());

test('a task runs for each signed-in site at its interval, once the first page shows', async () => {
  const messages = handler('messages');
  TestBed.inject(CoreCronDelegate).register(messages);
  await pass(2 * MINUTE);
  expect(messages.execute).not.toHaveBeenCalled();

  await start();
  expect(messages.execute.mock.calls).toEqual([['one'], ['two']]);
  await pass(MINUTE);
  expect(messages.execute).toHaveBeenCalledTimes(4);
});

test('a task that fails runs again at its next time, and the others go on', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const broken = handler('broken');
  broken.execute.mockRejectedValue(new Error('broken'));
  const messages = handler('messages');
  await start(broken, messages);
  await pass(MINUTE);
  expect(broken.execute).toHaveBeenCalledTimes(4);
  expect(messages.execute).toHaveBeenCalledTimes(4);
});

test('what fell due while a phone slept runs when the user is back, once', async () => {
  const messages = handler('messages');
  await start(messages);
  const look = () => document.dispatchEvent(new Event('visibilitychange'));
  look();
  await pass(10);
  expect(messages.execute).toHaveBeenCalledTimes(2);
  vi.setSystemTime(Date.now() + 10 * MINUTE);
  look();
  look();
  await pass(10);
  expect(messages.execute).toHaveBeenCalledTimes(4);
});

test('the time of the last run survives a restart', async () => {
  await start(handler('messages'));
  startApp();
  const messages = handler('messages');
  await start(messages);
  expect(messages.execute).not.toHaveBeenCalled();
  await pass(MINUTE);
  expect(messages.execute).toHaveBeenCalledTimes(2);
});

test.each([
  { name: 'the device is offline', change: () => network.online.set(false), back: () => network.online.set(true) },
  { name: 'the network is limited', change: () => network.limited.set(true), back: () => network.limited.set(false) },
])('synchronisation waits while $name, and catches up', async ({ change, back }) => {
  const sync = handler('sync');
  const counter = handler('counter', { isSync: () => false });
  const unsent = handler('unsent', { isUrgent: true });
  change();
  await start(sync, counter, unsent);
  expect(unsent.execute).toHaveBeenCalledTimes(network.online() ? 2 : 0);
  expect(sync.execute).not.toHaveBeenCalled();
  expect(counter.execute).toHaveBeenCalledTimes(2);

  back();
  await pass(10);
  expect(sync.execute).toHaveBeenCalledTimes(2);
  expect(counter.execute).toHaveBeenCalledTimes(2);
});

test('a limited network will do when the user allows it', async () => {
  await TestBed.inject(CoreConfigProvider).set(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, 0);
  network.limited.set(true);
  const sync = handler('sync');
  await start(sync);
  expect(sync.execute).toHaveBeenCalledTimes(2);
});

test('another tab that takes over ends the periodic work of this one', async () => {
  const counter = handler('counter', { isSync: () => false });
  await start(counter);
  tab.state.set('elsewhere');
  await pass(5 * MINUTE);
  expect(counter.execute).toHaveBeenCalledTimes(2);
});

test('the user synchronises one site, and no task runs twice at once', async () => {
  let finish!: () => void;
  const sync = handler('sync');
  sync.execute.mockImplementation((siteId) =>
    siteId === 'one' ? new Promise<void>((resolve) => (finish = resolve)) : Promise.resolve(),
  );
  const counter = handler('counter', { isSync: () => false });
  const cron = await start(sync, counter);
  const asked = cron.syncSite('two');
  await pass(10);
  expect(sync.execute).toHaveBeenCalledTimes(2);

  finish();
  await asked;
  expect(sync.execute.mock.calls.slice(2)).toEqual([['two']]);
  expect(counter.execute).toHaveBeenCalledTimes(2);
});

test('what waited for a new sign-in is sent soon after it', async () => {
  const unsent = handler('unsent', { isUrgent: true });
  const weekly = handler('weekly');
  await start(unsent, weekly);
  unsent.execute.mockClear();
  weekly.execute.mockClear();
  const sites = TestBed.inject(CoreSitesProvider);
  await sites.updateSiteTokenBySiteId('logged out', 'new');
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, 'logged out');
  await pass(5000);
  expect(unsent.execute.mock.calls).toEqual([['one'], ['two'], ['logged out']]);
  expect(weekly.execute).not.toHaveBeenCalled();
});
