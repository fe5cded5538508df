import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreStoredDrafts } from '@core/sync/stored-drafts.service';
import { syncFeature } from '@core/sync/sync.feature';
import { CoreUnsentList } from '@core/sync/unsent-list.service';
import { userFeature } from '@core/user/user.feature';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonMessagesSync } from '../messages-sync.service';
import { messagesFeature } from '../messages.feature';
import { AddonMessagesProvider } from '../messages.service';

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;
/** What stands at the start of a list comes into sight. */
let reachStart: () => void;

beforeEach(async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void, options?: object) {
        reachStart = options ? reachStart : () => tell([{ isIntersecting: true }]);
      }
      observe(): void {}
      disconnect(): void {}
    },
  );
  app = await startApp([filepoolFeature, messagesFeature, syncFeature, userFeature]);
  fixture = TestBed.createComponent(CorePageStack);
});

const page = (): HTMLElement => fixture.nativeElement;
const all = (selector: string) => [...page().querySelectorAll<HTMLElement>(selector)];
const texts = () => all('.addon-message-text').map(({ textContent }) => textContent!.trim());
const poll = () => vi.advanceTimersByTimeAsync(AddonMessagesProvider.POLL_INTERVAL);
const write = (userid: number, text: string) =>
  app.server.control('act', { userid, function: 'core_message_add_message', args: { touserid: LENA, text } });
const onSite = (userid: number) =>
  app.server.state.records.messages
    .filter(({ useridfrom, useridto }) => [useridfrom, useridto].sort().join() === [LENA, userid].sort().join())
    .map(({ text }) => text.replaceAll('\n', ''));

async function open(userId: number): Promise<void> {
  await fixture.componentInstance.nav.setRoot('AddonMessagesDiscussionPage', { userId });
  await vi.waitFor(() => expect(page().querySelector('.addon-message, core-empty-box')).toBeTruthy());
}

function type(text: string): void {
  const field = page().querySelector('textarea')!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
}

function send(text: string): void {
  type(text);
  page()
    .querySelector('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }));
}

test('a message that was begun stands under the name of whom it is for, until it is discarded', async () => {
  await open(SAMIR);
  type('Dear Samir');
  const list = () => TestBed.inject(CoreUnsentList).read(app.site.getId());
  await vi.waitFor(async () => expect(await list()).toMatchObject([{ name: 'Samir Haddad', text: 'Dear Samir' }]));
  await fixture.componentInstance.nav.setRoot('AddonMessagesDiscussionPage', { userId: CHLOE });
  await open(SAMIR);
  const field = () => page().querySelector('textarea')!.value;
  await vi.waitFor(() => expect(field()).toBe('Dear Samir'));
  await (await list())[0].discard();
  await vi.waitFor(() => expect(field()).toBe(''));
  type('  ');
  document.dispatchEvent(new Event('visibilitychange'));
  await fixture.whenStable();
  expect(await list()).toEqual([]);
});

test('a message that is longer than the site takes stays in its field, which says so', async () => {
  await open(SAMIR);
  const before = onSite(SAMIR).length;
  send('a'.repeat(4097));
  await fixture.whenStable();
  expect(page().querySelector('core-send-message-form [role=alert]')).toBeTruthy();
  expect(page().querySelector('textarea')!.value).toHaveLength(4097);
  send('b'.repeat(4096));
  await vi.waitFor(() => expect(onSite(SAMIR)).toHaveLength(before + 1));
});

test('the conversation stays current while the page shows, and the new messages are announced until one answers', async () => {
  const heard = vi.fn();
  const events = TestBed.inject(CoreEventsProvider);
  events.on(AddonMessagesProvider.READ_CHANGED_EVENT, heard);
  await open(SAMIR);
  const mark = page().querySelector('.addon-messages-unreadfrom')!;
  await vi.waitFor(() => expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ userId: SAMIR })));
  const unread = onSite(SAMIR).slice(-2);
  expect(mark.nextElementSibling!.textContent).toContain(unread[0]);
  const [kept] = all('.addon-message').slice(-1);

  write(SAMIR, 'One more thing.');
  await poll();
  await vi.waitFor(() => expect(texts().at(-1)).toBe('One more thing.'));
  expect(kept.isConnected).toBe(true);
  send('Yes?');
  await vi.waitFor(() => expect(onSite(SAMIR).at(-1)).toBe('Yes?'));
  await vi.waitFor(() => expect(page().querySelector('.addon-messages-unreadfrom')).toBeNull());

  await fixture.componentInstance.nav.push('CoreUserProfilePage', { userId: SAMIR });
  await fixture.whenStable();
  const calls = vi.spyOn(TestBed.inject(AddonMessagesProvider), 'getDiscussion');
  await poll();
  await poll();
  expect(calls).not.toHaveBeenCalled();
  write(SAMIR, 'While you were away.');
  const last = app.server.state.records.messages.at(-1)!;
  // Another message has left by itself, and the page reads the conversation.
  events.trigger(AddonMessagesSync.AUTO_SYNCED, { id: SAMIR }, app.site.getId());
  await vi.waitFor(() => expect(texts().at(-1)).toBe('While you were away.'));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(last.timeread).toBe(0);
  await fixture.componentInstance.nav.pop();
  await vi.waitFor(() => expect(last.timeread).toBeGreaterThan(0));
});

test('older messages come up to the first one, none missing and none twice, while new ones arrive', async () => {
  await open(SAMIR);
  for (let round = 0; page().querySelector('core-load-more'); round++) {
    write(SAMIR, `New ${round}`);
    const { length } = texts();
    reachStart();
    await vi.waitFor(() => expect(texts().length > length || !page().querySelector('core-load-more')).toBe(true));
  }
  await poll();
  await vi.waitFor(() => expect(texts()).toEqual(onSite(SAMIR)));
});

test('a refused message stays in its place whatever its writer types, until it is sent again or discarded', async () => {
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  const showError = vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue();
  vi.spyOn(domUtils, 'showConfirm').mockResolvedValue();
  const tap = (name: string) =>
    all('core-refused-work ion-button')
      .find((one) => one.textContent!.includes(name))!
      .click();
  const block = (blocked: boolean) =>
    app.server.control('act', {
      userid: MARTA,
      function: 'core_message_mark_user_blocked',
      args: { userid: LENA, blocked },
    });
  block(true);
  await open(MARTA);
  const before = texts();
  send('Are you <there>?');
  type('By the way,');
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  await vi.waitFor(() => expect(all('core-refused-work')[0]?.textContent).toContain('Are you <there>?'));
  expect(page().querySelector('textarea')!.value).toBe('By the way,');

  // Also when its writer has left meanwhile.
  send('Hello?');
  await open(CHLOE);
  await open(MARTA);
  await vi.waitFor(() => expect(all('core-refused-work')).toHaveLength(2));

  tap('core.discard');
  await vi.waitFor(() => expect(all('core-refused-work')).toHaveLength(1));
  block(false);
  tap('core.sendagain');
  await vi.waitFor(() => expect(texts()).toEqual([...before, 'Hello?']));
  expect(all('core-refused-work')).toHaveLength(0);
});

test('what a full device cannot keep comes back to its composer, whatever its writer does meanwhile', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  app.server.control('delay', { function: 'core_message_add_message', milliseconds: 200 });
  app.server.control('fail', { function: 'core_message_add_message', error: 'Not now.', times: 2 });
  await open(SAMIR);
  app.device.databases.isFull = true;
  send('First');
  send('Second');
  await open(CHLOE);
  await vi.waitFor(() => expect(showError).toHaveBeenCalledTimes(2));
  await open(SAMIR);
  const words = () => page().querySelector('textarea')!.value.split('\n').sort();
  await vi.waitFor(() => expect(words()).toEqual(['First', 'Second']));
});

test('what comes back from a full device is the same message after a restart, until its writer empties the composer', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const drafts = () => TestBed.inject(CoreStoredDrafts).find('');
  const words = () => page().querySelector('textarea')!.value;
  const sendInVain = async (text: string) => {
    app.server.control('drop', { function: 'core_message_add_message', when: 'after', times: 2 });
    send(text);
    await vi.waitFor(async () => expect([words(), await drafts()]).toEqual([text, [expect.any(String)]]));
  };
  const before = onSite(SAMIR);
  await open(SAMIR);
  app.device.databases.isFull = true;
  await sendInVain('Ok');
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(SAMIR);
  await vi.waitFor(() => expect(words()).toBe('Ok'));
  send('Ok');
  send('Oh');
  send('Ok');
  await vi.waitFor(() => expect(onSite(SAMIR)).toEqual([...before, 'Ok', 'Oh', 'Ok']));

  await sendInVain('Yes');
  await vi.waitFor(async () => {
    // The field may still show what was typed, and not yet what has come back.
    type('');
    expect(await drafts()).toEqual([]);
  });
  send('Yes');
  await vi.waitFor(() => expect(onSite(SAMIR).slice(-2)).toEqual(['Yes', 'Yes']));
});

test('who writes before the conversation is here sees what was said before, and the own words once', async () => {
  const before = onSite(SAMIR).slice(-2);
  app.server.control('delay', { function: 'core_message_get_conversation', milliseconds: 200 });
  app.server.control('delay', { function: 'core_message_add_message', milliseconds: 100_000 });
  await fixture.componentInstance.nav.setRoot('AddonMessagesDiscussionPage', { userId: SAMIR });
  await vi.waitFor(() => expect(page().querySelector('textarea')).toBeTruthy());
  send('Wait!');
  await vi.waitFor(() => expect(texts().slice(-3)).toEqual([...before, 'Wait!']));
});

test('what waits has a clock, and shows also where nothing was read before', async () => {
  app.server.reached = false;
  await open(CHLOE);
  send('First');
  send('Second');
  await vi.waitFor(() => expect(all('core-message core-icon[role=img]')).toHaveLength(2));
  await open(CHLOE);
  await vi.waitFor(() => expect(texts()).toEqual(['First', 'Second']));
});

test('what has arrived without an answer shows once, and what waits stands below all that is there', async () => {
  const counts = new Set<number>();
  const observer = new MutationObserver(() => counts.add(texts().filter((text) => text === 'Here?').length));
  observer.observe(page(), { childList: true, subtree: true });
  onTestFinished(() => observer.disconnect());
  const lose = (when: 'before' | 'after', times: number) =>
    app.server.control('drop', { function: 'core_message_add_message', when, times });
  await open(CHLOE);
  lose('after', 2);
  send('Here?');
  await vi.waitFor(() => expect(onSite(CHLOE).at(-1)).toBe('Here?'));
  await vi.waitFor(() => expect(page().querySelector('core-message core-icon[role=img]')).toBeNull());
  expect([...counts]).toEqual([0, 1]);

  // The answers to what is sent again are lost, too.
  lose('after', 6);
  send('Still here?');
  await vi.waitFor(() => expect(onSite(CHLOE).at(-1)).toBe('Still here?'));
  await poll();
  await vi.waitFor(() => expect(texts().filter((text) => text === 'Still here?')).toHaveLength(1));

  app.server.control('calm', {});
  lose('before', 100);
  send('Where are you?');
  await vi.waitFor(() => expect(all('core-message core-icon[role=img]')).toHaveLength(1));
  app.server.control('clock', { seconds: 5 });
  write(CHLOE, 'Lena?');
  await vi.waitFor(async () => {
    await poll();
    expect(texts().slice(-2)).toEqual(['Lena?', 'Where are you?']);
  });
});

test('whoever stands in a list has a name without a network: in their conversation, and with what waits for them', async () => {
  await TestBed.inject(AddonMessagesProvider).getContacts();
  app.server.reached = false;
  await open(SAMIR);
  expect(page().querySelector('h1')!.textContent).toContain('Samir Haddad');
  send('Where are you?');
  await vi.waitFor(async () => {
    const unsent = await TestBed.inject(CoreUnsentList).read(app.site.getId());
    expect(unsent.map(({ name }) => name)).toEqual(['Samir Haddad']);
  });
});
