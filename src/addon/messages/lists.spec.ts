/*
 * Tests the message lists, the contacts, the menu badge, the links and the push taps in a started
 * app with a test server. Other people act straight on that server, so the app learns of it only
 * through an event, a reconnection or its next read. The helpers read the shared `app` and
 * `fixture` anew at each call, which lets a test replace them. Since pages settle later, most
 * expectations are retried through `show` or `vi.waitFor`.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { AddonPushNotificationsDelegate } from '@addon/pushnotifications/pushnotifications-delegate.service';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { syncFeature } from '@core/sync/sync.feature';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { CHLOE, DANIEL, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { messagesFeature } from './messages.feature';
import { AddonMessagesProvider } from './messages.service';
import { registerMessagesTaps } from './messages.taps';

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(async () => {
  app = await startApp([messagesFeature, userFeature, filepoolFeature, splitViewFeature, syncFeature]);
  fixture = TestBed.createComponent(CorePageStack);
});

/**
 * The query runs at each call, so it follows whichever page was pushed last.
 */
const page = (): HTMLElement => fixture.nativeElement.querySelector('.ion-page:last-of-type');
const open = (name: CorePageName) => fixture.componentInstance.nav.push(name);
/**
 * The call runs in the name of `userid`, past the app. A refusal is thrown at once and not as a
 * rejected promise, which the `toThrow` checks rely on.
 */
const act = (userid: number, name: 'add_message' | 'mark_all_messages_read', args: object) =>
  app.server.control('act', { userid, function: `core_message_${name}`, args: { ...args } });
const write = (userid: number, text: string) => act(userid, 'add_message', { touserid: LENA, text });
/**
 * Events belong to a site, so without this id the listeners for the account would not be
 * addressed.
 */
const tell = (name: string) => TestBed.inject(CoreEventsProvider).trigger(name, {}, app.site.getId());

/**
 * Tries the check again until it passes or the time runs out. Waiting for the fixture first lets
 * pending changes reach the page before it is looked at.
 */
async function show(check: () => void): Promise<void> {
  await vi.waitFor(async () => {
    await fixture.whenStable();
    check();
  });
}

function tap(text: string): void {
  // The first button that contains the text wins. Without a match the assertion lets the click
  // throw, and the test fails there.
  const elements = [...page().querySelectorAll<HTMLElement>('button, ion-button')];
  elements.find((element) => element.textContent?.includes(text))!.click();
}

test('the list follows what happens in the conversations', async () => {
  const rows = () =>
    [...page().querySelectorAll('.core-row')].map((row) => [
      row.getAttribute('title'),
      row.querySelector('small')?.textContent,
      row.matches('.unread'),
    ]);
  const unread = () => TestBed.inject(CoreUnreadCounters).count(app.site.getId(), 'AddonMessages');
  // This leaves an answer in the cache that lacks the message written next, so the page has to get
  // beyond its first, older list.
  await TestBed.inject(AddonMessagesProvider).getDiscussions();
  write(SAMIR, 'The red ones, too.');
  await open('AddonMessagesIndexPage');
  await show(() => expect(rows()[0]).toEqual(['Samir Haddad', 'The red ones, too.', true]));
  await show(() => expect(unread()).toBe(2));

  write(CHLOE, 'Two <b>more</b> chapters!');
  // Lena reads on the server, as if on another device, so the app has to find out by itself.
  act(LENA, 'mark_all_messages_read', { userid: SAMIR });
  act(LENA, 'mark_all_messages_read', { userid: MARTA });
  // Stands for the regular look at the site: there may be news, but the event does not say what.
  tell(AddonMessagesProvider.READ_CRON_EVENT);
  await show(() =>
    expect(rows().slice(0, 2)).toEqual([
      ['Chloe Martin', 'Two <b>more</b> chapters!', true],
      ['Samir Haddad', 'The red ones, too.', false],
    ]),
  );
  // Chloe's conversation is the one left unread, as Samir's and Marta's have just been read.
  await show(() => expect(unread()).toBe(1));

  // From here on the message to Daniel cannot leave. It stays on the device, and `getDiscussions`
  // puts it into the list from there.
  app.server.reached = false;
  await TestBed.inject(AddonMessagesProvider).sendMessage(DANIEL, 'Without a network');
  await fixture.whenStable();
  // The spy still calls the real method. It is set only after the page has settled, so reads
  // caused by the sending do not count.
  const read = vi.spyOn(TestBed.inject(AddonMessagesProvider), 'getDiscussions');
  tell(AddonMessagesProvider.NEW_MESSAGE_EVENT);
  tell(AddonMessagesProvider.READ_CHANGED_EVENT);
  await show(() => expect(rows()[0]).toEqual(['Daniel Okafor', 'Without a network', false]));
  // Two events in a row lead to one read, not two.
  expect(read).toHaveBeenCalledOnce();

  // Nothing tells of it again.
  write(SAMIR, 'Are you there?');
  app.server.reached = true;
  window.dispatchEvent(new Event('online'));
  await show(() => expect(rows()).toContainEqual(['Samir Haddad', 'Are you there?', true]));
});

test('a list that fails once after the start follows as soon as the site answers', async () => {
  // Fills the cache before Samir writes, so that the old list is what the restarted app can fall
  // back on.
  await TestBed.inject(AddonMessagesProvider).getDiscussions();
  write(SAMIR, 'Are you there?');
  await app.restart();
  // The restarted app needs a page stack of its own. `page` and `open` use it from now on, because
  // they read the variable.
  fixture = TestBed.createComponent(CorePageStack);
  // The first request for the list is lost, so the page can show nothing newer than the cached
  // list.
  app.server.control('drop', { function: 'core_message_get_conversations', when: 'before' });
  await open('AddonMessagesIndexPage');
  await show(() => expect(page().textContent).toContain('Samir Haddad'));
  // Proves that the rows came from the cache. Otherwise the last check could pass without any
  // second read.
  expect(page().textContent).not.toContain('Are you there?');
  // The list waits for it from its next moment on.
  await new Promise((resolve) => setTimeout(resolve));
  window.dispatchEvent(new Event('online'));
  await show(() => expect(page().textContent).toContain('Are you there?'));
});

test('of thousands of conversations those are drawn that fill the screen', async () => {
  const { accounts, messages } = app.server.state.records;
  // Ids 1000 to 2999 make 2000 more conversations, each with one message to Lena. They go straight
  // into the records, without a call for each.
  for (let id = 1000; id < 3000; id++) {
    accounts.push({ ...accounts[0], id });
    messages.push({ ...messages[0], id, useridfrom: id, useridto: LENA });
  }
  await open('AddonMessagesIndexPage');
  await show(() => expect(page().querySelector('core-more-rows')).toBeTruthy());
  // The bound is loose on purpose of the check: it tells a screenful from 2000 rows and does not
  // depend on the exact height of a row.
  expect(page().querySelectorAll('.core-row').length).toBeLessThan(100);
});

test('profile, list and site agree at once on who is a contact and who is blocked', async () => {
  // Each question to the user counts as confirmed at once.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  const user = await TestBed.inject(CoreUserProvider).getProfile(MARTA);
  const entries = TestBed.inject(CoreUserDelegate).getProfileHandlersFor(user);
  // Looks the entry up at each call, so titles and actions are those of the current state.
  const button = (name: string) => entries().find((entry) => entry.name === `AddonMessages:${name}`)?.data;
  const titles = () => [button('addContact')?.title(), button('blockContact')?.title()];
  // The nav controller is an empty object, so an action that tried to push a page would throw.
  const press = (name: string) => button(name)!.action(new Event('click'), {} as CoreNavController, user);
  // One inner array for each `ul`: the contacts come first, then the blocked users, whose list is
  // absent while there are none.
  const kinds = () =>
    [...page().querySelectorAll('addon-messages-contacts ul')].map((list) =>
      [...list.querySelectorAll('.core-row')].map((row) => row.getAttribute('title')),
    );
  await open('AddonMessagesIndexPage');
  await show(() => expect(page().querySelectorAll('[role=tab]')).toHaveLength(2));
  tap('addon.messages.contacts');
  await show(() => expect(kinds()).toEqual([['Chloe Martin', 'Samir Haddad']]));
  await show(() => expect(titles()).toEqual(['addon.messages.addcontact', 'addon.messages.blockcontact']));

  await press('addContact');
  await show(() => expect(kinds()).toEqual([['Chloe Martin', 'Marta Lindqvist', 'Samir Haddad']]));
  expect(titles()).toEqual(['addon.messages.removecontact', 'addon.messages.blockcontact']);

  await press('blockContact');
  // Blocking moves Marta from the first list to the second, so she never shows in both.
  await show(() => expect(kinds()).toEqual([['Chloe Martin', 'Samir Haddad'], ['Marta Lindqvist']]));
  await show(() => expect(titles()).toEqual(['addon.messages.addcontact', 'addon.messages.unblockcontact']));
  expect(() => write(MARTA, 'Hello?')).toThrow('does not take messages from you');

  // The same button now unblocks, since the handler keeps its name and changes only its title.
  await press('blockContact');
  // Marta is a contact again without being added anew: the block hid that and did not undo it.
  await show(() => expect(titles()).toEqual(['addon.messages.removecontact', 'addon.messages.blockcontact']));
  // No `expect` is needed, as a refusal would throw and fail the test.
  write(MARTA, 'Hello again!');
});

test('who lets only contacts write hears of nobody else from the next message on', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  // Marta is no contact, and this message still gets through. That makes the later refusal an
  // effect of the setting.
  write(MARTA, 'First');
  await open('AddonMessagesSettingsPage');
  await show(() => expect(page().querySelector('input')).toBeTruthy());
  page().querySelector('input')!.click();
  // The click is saved with a delay, so the message is tried until the site refuses it. An attempt
  // that comes too early is merely delivered.
  await vi.waitFor(() => expect(() => write(MARTA, 'Second')).toThrow('does not take messages from you'));
  write(SAMIR, 'I am a contact');
});

test('the menu counts conversations, and less once one is read', async () => {
  // Handlers and badge are both read afresh at each call, so the polling sees a changed count.
  const badge = () =>
    TestBed.inject(CoreMainMenuDelegate)
      .getHandlers()()
      .find(({ name }) => name === 'AddonMessages')
      ?.badge?.();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(badge()).toBe('2'));
  await TestBed.inject(AddonMessagesProvider).markAllMessagesRead(SAMIR);
  // `markAllMessagesRead` triggers no event itself, so the test tells the counter's listeners.
  tell(AddonMessagesProvider.READ_CHANGED_EVENT);
  await vi.waitFor(() => expect(badge()).toBe('1'));
});

// The cases cover no user, a value that is no number, one user, the own account with another, and
// two strangers. The last must open nothing.
test.each([
  { query: '', opened: ['AddonMessagesIndexPage', undefined] },
  { query: '?id=me', opened: ['AddonMessagesIndexPage', undefined] },
  { query: `?id=${SAMIR}`, opened: ['AddonMessagesDiscussionPage', { userId: SAMIR }] },
  { query: `?user1=${LENA}&user2=${MARTA}`, opened: ['AddonMessagesDiscussionPage', { userId: MARTA }] },
  { query: `?user1=${SAMIR}&user2=${MARTA}`, opened: undefined },
])('the address of the messages with "$query" opens $opened', async ({ query, opened }) => {
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue();
  const [action] = await TestBed.inject(CoreContentLinksDelegate).getActionsFor(
    `${app.server.address}/message/index.php${query}`,
  );
  // For two strangers there is no action. Nothing is called then, and the comparison below gets
  // undefined on both sides.
  await action?.action();
  // Keeps the page name and its parameters, and leaves out the nav controller before them and the
  // site after them.
  expect(goInSite.mock.calls[0]?.slice(1, 3)).toEqual(opened);
});

test('a tapped message opens the messages of its own account, and news does not', async () => {
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue();
  // The registration is called by hand here and needs an injection context for its services.
  TestBed.runInInjectionContext(registerMessagesTaps);
  const site = app.site.getId();
  const pushes = TestBed.inject(AddonPushNotificationsDelegate);
  pushes.clicked({ site, notif: 1 });
  pushes.clicked({ site, notif: '0' });
  await vi.waitFor(() => expect(goInSite).toHaveBeenCalled());
  // Two taps and one entry: the other tap opened nothing. The site is that of the notification.
  expect(goInSite.mock.calls).toEqual([[undefined, 'AddonMessagesIndexPage', undefined, site]]);
});
