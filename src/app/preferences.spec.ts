import { TestBed } from '@angular/core/testing';
import { messagesFeature } from '@addon/messages/messages.feature';
import { notificationsFeature } from '@addon/notifications/notifications.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { syncFeature } from '@core/sync/sync.feature';
import { LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';

const WRITE = 'core_user_update_preferences';
const OF_NOTIFICATIONS = {
  page: 'AddonNotificationsSettingsPage' as const,
  label: 'Posts in discussions',
  name: 'news_post_loggedin',
};
const OF_MESSAGES = {
  page: 'AddonMessagesSettingsPage' as const,
  label: 'On your devices',
  name: 'news_message_loggedin',
};

let app: TestApp;
let element: HTMLElement;

beforeEach(async () => {
  app = await startApp([notificationsFeature, messagesFeature, syncFeature]);
});

async function open(page: CorePageName): Promise<void> {
  const stack = TestBed.createComponent(CorePageStack);
  await stack.componentInstance.nav.setRoot(page);
  element = stack.nativeElement;
}

/** Once it can be turned. */
async function findSwitch(label: string): Promise<HTMLInputElement> {
  return vi.waitFor(() => {
    TestBed.tick();
    const found = element.querySelector<HTMLInputElement>(`core-preference-switch [aria-label^="${label}"]`);
    expect(found?.disabled).toBe(false);
    return found!;
  });
}

const siteHas = (name: string) =>
  app.server.state.records.preferences.find((own) => own.userid === LENA && own.name === name)?.value;

test.each([OF_NOTIFICATIONS, OF_MESSAGES])(
  'a choice leaves alone what another device has chosen beside it: $page',
  async ({ page, label, name }) => {
    await open(page);
    const toggle = await findSwitch(label);
    const preferences = [{ name, value: 'pushlane,email' }];
    await app.server.control('act', { userid: LENA, function: WRITE, args: { preferences } });
    toggle.click();
    await vi.waitFor(() => expect(siteHas(name)).toBe('email'));
    expect((await findSwitch(label)).checked).toBe(false);
  },
);

test.each([OF_NOTIFICATIONS, OF_MESSAGES])(
  'whoever comes back before the site has answered finds what they have chosen: $page',
  async ({ page, label, name }) => {
    await open(page);
    app.server.control('delay', { function: WRITE, milliseconds: 300 });
    (await findSwitch(label)).click();
    await open(page);
    expect((await findSwitch(label)).checked).toBe(false);
    expect(siteHas(name)).toBe('none');
  },
);

test('a switch comes to show what the site has, though the answer to its change was lost', async () => {
  const { page, label, name } = OF_NOTIFICATIONS;
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  await open(page);
  app.server.control('drop', { function: WRITE, when: 'after', times: 2 });
  (await findSwitch(label)).click();
  await vi.waitFor(() => expect(showError).toHaveBeenCalled());
  expect(siteHas(name)).toBe('none');
  await vi.waitFor(async () => expect((await findSwitch(label)).checked).toBe(false));
});
