import { TestBed } from '@angular/core/testing';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceNotifications } from '@platform/notifications';
import { MemoryDevice } from '@testing/memory-device';
import { MemoryNotifications } from '@testing/memory-notifications';
import { storeAccount } from '@testing/stored-account';
import { localNotificationsFeature } from './local-notifications.feature';
import { CoreLocalNotificationsProvider } from './local-notifications.service';

const HOUR = 60 * 60 * 1000;

let device: MemoryDevice;
let notifications: MemoryNotifications;

const service = () => TestBed.inject(CoreLocalNotificationsProvider);
const titles = () => notifications.shown.map(({ title }) => title);
const expectShown = (...expected: string[]) => expect.poll(titles).toEqual(expected);

function startApp(): void {
  const providers = [{ provide: DeviceNotifications, useValue: notifications }];
  device.startApp([localNotificationsFeature], { providers });
}

/** `inHours` from now, and for `lasts` hours. */
async function schedule(
  title: string,
  inHours: number,
  { id = 1, component = 'Calendar', siteId = 'one', lasts = 0 } = {},
): Promise<void> {
  const at = new Date(Math.round(Date.now() / HOUR + inHours) * HOUR);
  const until = lasts ? new Date(at.getTime() + lasts * HOUR) : undefined;
  await service().schedule({ id, title, text: '', at, until, data: { title } }, component, siteId);
}

beforeEach(() => {
  device = new MemoryDevice();
  notifications = new MemoryNotifications();
  notifications.answer.set('granted');
  startApp();
});

afterEach(() => vi.useRealTimers());

test('what fell due while the app was closed comes at the next start, for every account, and only once', async () => {
  await schedule('Frogs', 2);
  await schedule('Newts', 2, { siteId: 'two' });
  await schedule('Toads', 9, { id: 2, lasts: 6 });
  await schedule('Over before anybody looks', 2, { id: 3, lasts: 1 });

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 4 * HOUR });
  startApp();
  await service().start();
  await expectShown('Frogs', 'Newts');

  vi.setSystemTime(Date.now() + 8 * HOUR);
  startApp();
  await service().start();
  await expectShown('Frogs', 'Newts', 'Toads');
});

test('a notification is one of its component and site, and shows once for each moment', async () => {
  await schedule('Frogs', -2);
  await expectShown('Frogs');
  await schedule('Frogs again', -2);
  await schedule('Another feature', -2, { component: 'Push' });
  await expectShown('Frogs', 'Another feature');
  await schedule('Another account', -2, { siteId: 'two' });
  await expectShown('Frogs', 'Another feature', 'Another account');
  await schedule('Later frogs', -1);
  await expectShown('Frogs', 'Another feature', 'Another account', 'Later frogs');

  await service().cancel(1, 'Calendar', 'one');
  expect(titles()).toEqual(['Another feature', 'Another account']);
});

test('a running app shows each at its time, silently when the user wants that', async () => {
  await TestBed.inject(CoreConfigProvider).set(CoreConstants.SETTINGS_NOTIFICATION_SOUND, 0);
  const at = new Date(Date.now() + 100);
  await service().schedule({ id: 1, title: 'Soon', text: 'At the pond', at, data: {} }, 'Calendar', 'one');
  expect(titles()).toEqual([]);
  await expect
    .poll(() => notifications.shown)
    .toEqual([{ tag: 'one/Calendar/1', title: 'Soon', text: 'At the pond', isSilent: true }]);
});

test('a tap that started the app gets to its feature once the first page shows', async () => {
  await schedule('Frogs', -1);
  await expectShown('Frogs');
  startApp();
  const opened = vi.fn();
  service().registerClick('Calendar', opened);
  const tap = service().open(notifications.shown[0].tag);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(opened).not.toHaveBeenCalled();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await tap;
  expect(opened).toHaveBeenCalledExactlyOnceWith({ title: 'Frogs' });
});

test('an account takes its notifications along when it leaves the device', async () => {
  await storeAccount('one');
  await schedule('Shown', -1);
  await expectShown('Shown');
  await schedule('To come', 2, { id: 2 });
  await schedule('Of another account', 2, { siteId: 'two' });
  await TestBed.inject(CoreSitesProvider).deleteSite('one');
  await schedule('Too late', -1);
  await expectShown();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 4 * HOUR });
  service().rescheduleAll();
  await expectShown('Of another account');
});

test('nobody reads those of an account that waits for its password, and its user misses none', async () => {
  const sites = TestBed.inject(CoreSitesProvider);
  const events = TestBed.inject(CoreEventsProvider);
  await storeAccount('one');
  await storeAccount('two');
  await sites.loadSite('one');
  await schedule('Shown', -1);
  await schedule('Of another account', -1, { siteId: 'two' });
  await expectShown('Shown', 'Of another account');

  events.trigger(CoreEventsProvider.SESSION_EXPIRED, {}, 'one');
  await expectShown('Of another account');
  await schedule('Late', -1, { id: 2 });
  await sites.loadSite('two');
  await schedule('Later', -1, { id: 2, siteId: 'two' });
  await expectShown('Of another account', 'Later');

  await sites.updateSiteTokenBySiteId('one', 'new');
  await sites.loadSite('one');
  await expectShown('Of another account', 'Later', 'Late');
});

test.each(['granted', 'denied'] as const)('the user is asked once, and has said %s', async (answer) => {
  notifications.answer.set('default');
  notifications.nextAnswer = answer;
  const asked = vi.spyOn(notifications, 'ask');
  await schedule('Nobody would see it', -3);
  expect([service().isAvailable(), service().isAllowed()]).toEqual([true, false]);
  await service().allow();
  await service().allow();
  expect(asked).toHaveBeenCalledOnce();
  expect(service().isAvailable()).toBe(answer === 'granted');
  await schedule('Frogs', -1);
  await expectShown(...(answer === 'granted' ? ['Frogs'] : []));
});
