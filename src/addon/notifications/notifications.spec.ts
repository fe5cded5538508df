import { TestBed } from '@angular/core/testing';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { syncFeature } from '@core/sync/sync.feature';
import { LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { notificationsFeature } from './notifications.feature';
import { AddonNotificationsProvider } from './notifications.service';

const { LIST_LIMIT } = AddonNotificationsProvider;

let app: TestApp;
let provider: AddonNotificationsProvider;

beforeEach(async () => {
  app = await startApp([notificationsFeature, syncFeature]);
  provider = TestBed.inject(AddonNotificationsProvider);
});

const badge = () =>
  TestBed.inject(CoreMainMenuDelegate)
    .getHandlers()()
    .find(({ name }) => name === 'AddonNotifications')
    ?.badge?.();

test('every notification comes once, though each page counts as read as soon as it has come', async () => {
  const ids: number[] = [];
  let page: readonly { id: number }[];
  do {
    page = await provider.getUnreadNotifications(ids.length, LIST_LIMIT);
    ids.push(...page.map(({ id }) => id));
    // The next page is asked for before the site has recorded them all.
    page.forEach(({ id }) => void provider.markNotificationRead(id));
  } while (page.length === LIST_LIMIT);
  const unread = ids.length;
  do {
    page = await provider.getReadNotifications(ids.length - unread, LIST_LIMIT);
    ids.push(...page.map(({ id }) => id));
  } while (page.length === LIST_LIMIT);
  const all = app.server.state.records.notifications.filter(({ userid }) => userid === LENA);
  expect([unread, ids.length, new Set(ids).size]).toEqual([45, all.length, all.length]);
});

test('the menu counts what is unread, and remembers it without a network', async () => {
  await vi.waitFor(() => expect(badge()).toBe(''));
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(badge()).toBe('45'), 5000);

  app.server.reached = false;
  await app.restart();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(badge()).toBe('45'), 5000);
});
