import { TestBed } from '@angular/core/testing';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CorePreferenceChanges } from '@core/settings/preferences/preference-changes';
import { ANSWERS_TABLE } from '@core/sites/site-cache';
import { syncFeature } from '@core/sync/sync.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonNotificationsActionsComponent } from './actions/actions';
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
  const write = app.site.write.bind(app.site);
  let calls = 0;
  let mostCalls = 0;
  vi.spyOn(app.site, 'write').mockImplementation((...args) => {
    mostCalls = Math.max(mostCalls, ++calls);
    return write(...args).finally(() => calls--);
  });
  const ids: number[] = [];
  let page: readonly { id: number }[];
  do {
    page = (await provider.getUnreadNotifications(ids.length, LIST_LIMIT)).notifications;
    ids.push(...page.map(({ id }) => id));
    // The next page is asked for before the site has recorded them all.
    void provider.markNotificationsRead(page.map(({ id }) => id));
  } while (page.length === LIST_LIMIT);
  const unread = ids.length;
  do {
    page = (await provider.getReadNotifications(ids.length - unread, LIST_LIMIT)).notifications;
    ids.push(...page.map(({ id }) => id));
  } while (page.length === LIST_LIMIT);
  const all = app.server.state.records.notifications.filter(({ userid }) => userid === LENA);
  expect([unread, ids.length, new Set(ids).size]).toEqual([45, all.length, all.length]);
  expect(mostCalls).toBe(2);
});

test('the menu counts what is unread, and remembers it without a network', async () => {
  await vi.waitFor(() => expect(badge()).toBe(''));
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(badge()).toBe('45'));

  app.server.reached = false;
  await app.restart();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(badge()).toBe('45'));
});

test('what opens from a notification shows what the notification tells of', async () => {
  const read = () => provider.getReadNotifications(0, 1);
  const action = vi.fn(async () => void (await read()));
  const opens = [{ sites: [app.site.getId()], action }];
  vi.spyOn(TestBed.inject(CoreContentLinksDelegate), 'getActionsFor').mockResolvedValue(opens);
  await read();
  // On a slow machine the unread ones may be counted meanwhile.
  const isOfList = ({ args }: { args?: { read?: boolean } }) => args?.read;
  const readings = () => app.server.state.calls.of('core_notification_get_notifications').filter(isOfList);
  app.server.state.calls.clear();
  await read();
  expect(readings()).toEqual([]);

  const fixture = TestBed.createComponent(AddonNotificationsActionsComponent);
  fixture.componentRef.setInput('contextUrl', 'https://school.example/mod/assign/view.php?id=1');
  const button = () => fixture.nativeElement.querySelector('ion-button') as HTMLElement | null;
  await vi.waitFor(() => expect(button()).not.toBeNull());
  button()!.click();
  await vi.waitFor(() => expect(readings()).toHaveLength(1));
  // What was marked as stale would keep each known screen waiting for a slow network.
  const answers = await app.site.getDb().getAllRecords<{ expirationTime: number }>(ANSWERS_TABLE.name);
  expect(answers.filter(({ expirationTime }) => !expirationTime)).toEqual([]);
});

function makeChanges(): CorePreferenceChanges {
  const invalidate = (siteId: string) => provider.invalidateNotificationPreferences(siteId);
  const read = () => provider.getNotificationPreferences();
  return TestBed.runInInjectionContext(() => new CorePreferenceChanges(invalidate, read, async () => {}));
}

test('a switch is not turned by what the device remembers of the others', async () => {
  const [{ notifications }] = (await provider.getNotificationPreferences()).components;
  const [{ preferencekey, processors }] = notifications;
  const changes = makeChanges();
  app.server.control('drop', { function: 'core_notification_get_preferences', when: 'before' });
  await expect(changes.readProcessors(preferencekey)).rejects.toMatchObject({ kind: 'unreachable' });
  expect(await changes.readProcessors(preferencekey)).toEqual(processors);
});

test('a preference that the site has changed shows the next time, though its answer was lost', async () => {
  const isDisabled = async () => (await provider.getNotificationPreferences()).disableall;
  const changes = makeChanges();
  expect(await isDisabled()).toBe(false);
  app.server.control('drop', { function: 'core_user_update_preferences', when: 'after', times: 2 });
  const change = (siteId: string) => TestBed.inject(CoreUserProvider).updateUserPreferences([], true, siteId);
  await expect(changes.send(change)).rejects.toMatchObject({ kind: 'unreachable' });
  expect(await isDisabled()).toBe(true);
});
