/*
 * Tests a chat session, the description of its messages and the chat page against a test server
 * that can fail, lose answers or move its clock. Before each test the app starts afresh and Lena's
 * device enters the room, so one session is already open and its "enter" message read. Other
 * people act directly on the server through `as`, and a further `enter` stands for the same user
 * in another tab. Most tests then compare three lists: messages from the site, messages just said,
 * and messages still waiting.
 */
import { TestBed } from '@angular/core/testing';
import type { SiteArgs, SiteFunctionName } from '@contract/functions';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { userFeature } from '@core/user/user.feature';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { describeMessages } from './chat/describe-messages';
import { AddonModChatSession } from './chat/session';
import { chatFeature } from './chat.feature';
import { type AddonModChatMessage, AddonModChatProvider } from './chat.service';

const BIOLOGY = 2;
const [LENA, SAMIR] = [3, 4];

let server: TestSite;
let session: AddonModChatSession;
let chatid: number;

beforeEach(async () => {
  ({ server } = await startApp([chatFeature, userFeature]));
  chatid = server.state.records.modules.find(({ name }) => name === 'Ask the ranger')!.instance;
  session = await enter();
});

/**
 * Built in an injection context because the session is made with `new` outside of the injector.
 * Login comes first, since polling needs a session, and the poll fetches what is already in the
 * room.
 */
async function enter(): Promise<AddonModChatSession> {
  const entered = TestBed.runInInjectionContext(
    () =>
      new AddonModChatSession(
        () => chatid,
        () => BIOLOGY,
        () => 'Ask the ranger',
      ),
  );
  await entered.login();
  await entered.poll();
  return entered;
}

/**
 * Calls a site function as the given user without passing through the app, so nothing of it is
 * known to the session until it polls.
 */
const as = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  server.control('act', { userid, function: name, args: { ...args } });
const texts = () => session.messages().map(({ message }) => message);
const calls = (name: SiteFunctionName) => server.control('calls', { function: name }).length;

test('no message is missing and none comes twice, whatever fails on the way', async () => {
  const before = texts().length;
  const { sessionid } = as(SAMIR, 'mod_chat_start_session', { chatid }) as { sessionid: string };
  const write = (message: string) => as(SAMIR, 'mod_chat_add_message', { sessionid, message, beepid: 0 });
  // All within a second or two.
  for (const message of ['One', 'Two', 'Three']) {
    write(message);
    // Two polls at once, within the same second as earlier messages: neither the overlap nor the
    // repeated last second may show a message twice.
    await Promise.all([session.poll(), session.poll()]);
  }
  // False says that nothing new has come, though the site sends the messages of the last second
  // again.
  expect(await session.poll()).toBe(false);
  // Names and pictures fail to load once. The message itself still has to arrive, so the poll
  // gives true.
  vi.spyOn(TestBed.inject(AddonModChatProvider), 'getMessagesUserData').mockRejectedValueOnce(new Error());
  write('Four');
  expect(await session.poll()).toBe(true);
  // One answer without messages must not make the session lose its place: "Five" has to follow
  // "Four".
  server.control('answer', { function: 'mod_chat_get_messages', answer: { messages: [] } });
  await session.poll();
  write('Five');
  await session.poll();
  expect(session.messages().at(-1)).toMatchObject({ userfullname: 'Samir Haddad' });
  // The session ends, and then the answer is lost.
  server.control('fail', { function: 'mod_chat_add_message', errorcode: 'notfound', error: 'It is over.' });
  // Sending "Six" first meets an ended session and is done again in a new one. The site then takes
  // the message but its answers are lost, so the device has to keep "Six" as waiting.
  server.control('drop', { function: 'mod_chat_add_message', when: 'after', times: 2 });
  await session.sendMessage('Six');
  await session.readUnsent();
  expect(session.waiting()).toMatchObject([{ message: 'Six' }]);
  // The queue keeps its order, so "Six" goes out again before "Seven". The site must recognise it,
  // as the final list has it once.
  await session.sendMessage('Seven');
  await session.readUnsent();
  await session.poll();
  expect(session.waiting()).toEqual([]);
  // The "enter" at the front is Samir's, written when his session started.
  expect(texts().slice(before)).toEqual(['enter', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven']);
});

test('what the user has said shows once, under each tab, until it comes with what the others say', async () => {
  const other = await enter();
  // Gives the last message from the site, what was said, and what waits, each as one string.
  const shown = ({ messages, said, waiting }: AddonModChatSession) =>
    [messages().slice(-1), said(), waiting()].map((rows) => rows.map(({ message }) => message).join());
  await session.sendMessage('Here');
  // The site has taken "Here", but it stays among the things said until a poll brings it back in
  // the list of messages.
  expect(shown(session)).toEqual(['enter', 'Here', '']);
  server.reached = false;
  await expect(session.poll()).rejects.toBeDefined();
  expect(shown(session)).toEqual(['enter', 'Here', '']);
  await session.sendMessage('In the tunnel');
  await other.readUnsent();
  // Waiting messages are shared by both tabs through the store. "Here" shows in the tab where it
  // was said, and the other has to poll for it.
  expect([session, other].map(shown)).toEqual([
    ['enter', 'Here', 'In the tunnel'],
    ['enter', '', 'In the tunnel'],
  ]);
  server.reached = true;
  await session.poll();
  await other.poll();
  // "Here" has come as well, before "In the tunnel", and has left the list of things said. Nothing
  // shows in two lists.
  expect([session, other].map(shown)).toEqual([
    ['In the tunnel', '', ''],
    ['In the tunnel', '', ''],
  ]);
});

test('what has come though its own answer was lost is known', async () => {
  server.control('drop', { function: 'mod_chat_add_message', when: 'after', times: 2 });
  // Started before the message is sent and awaited after it, so that reading and sending overlap.
  const reading = session.poll();
  await session.sendMessage('<Here>');
  await reading;
  const [row] = session.waiting();
  // The message was tried, but this session has not yet read it back from the site and cannot tell
  // that it came.
  expect([row.tried, session.hasCome(row)]).toEqual([true, false]);
  // A new session reads the room from the start and finds the message there, in its escaped form.
  // With another text the same row is not taken for it.
  const other = await enter();
  expect(other.hasCome(row)).toBe(true);
  expect(other.hasCome({ ...row, message: 'There' })).toBe(false);
});

test('a session that the site has ended starts again by itself, once', async () => {
  // Moves the site's clock on by ten minutes of silence, after which it has ended the session.
  const isOver = () => server.control('clock', { seconds: 600 });
  isOver();
  await session.poll();
  // One poll is enough to enter again and read on: "exit" is from the ended session, "enter" from
  // the new one.
  expect(texts().slice(-2)).toEqual(['exit', 'enter']);
  isOver();
  await session.sendMessage('<b>I</b> & you\nhere');
  await session.poll();
  // Typed text is not HTML: tags and the ampersand are escaped, and the line break becomes `<br>`.
  expect(texts().at(-1)).toBe('&lt;b&gt;I&lt;/b&gt; &amp; you<br>here');

  const logins = calls('mod_chat_start_session');
  // Fails twice: the first error leads to a new login and a second try, and the error of that try
  // reaches the caller. A third try would go on logging in for as long as the site refuses.
  server.control('fail', { function: 'mod_chat_get_messages', errorcode: 'notfound', error: 'It is over.', times: 2 });
  await expect(session.poll()).rejects.toMatchObject({ error: 'It is over.' });
  server.control('fail', { function: 'mod_chat_add_message', error: 'Not so loud.' });
  await session.sendMessage('HELLO');
  await session.readUnsent();
  expect(session.refused()).toMatchObject([{ text: 'HELLO', reason: 'Not so loud.' }]);
  // The one login belongs to the failed poll. "Not so loud." does not say that the session is
  // over, so the refused message causes none.
  expect(calls('mod_chat_start_session')).toBe(logins + 1);
});

test('people see who comes and goes, who calls them, and what is said', () => {
  // Noon in local time, in seconds like the site's timestamps. Steps of whole days from there stay
  // well away from midnight.
  const noon = new Date(2026, 4, 14, 12).getTime() / 1000;
  const day = 24 * 60 * 60;
  const rows: [system: 0 | 1, message: string, timestamp: number][] = [
    [1, 'enter', noon],
    [0, 'enter', noon],
    [0, `beep ${LENA}`, noon + day],
    [0, `beep ${SAMIR}`, noon + 2 * day],
    [0, 'beep 3 times', noon + 2 * day],
    [1, 'something else', noon + 2 * day],
    [1, 'exit', noon + 2 * day],
  ];
  const messages = rows.map(([system, message, timestamp], id): AddonModChatMessage => {
    return { id, userid: SAMIR, system, message, timestamp };
  });
  const kinds = (userId: number) => describeMessages(messages, userId).map(({ kind }) => kind);
  // Plain text that reads "enter" is a message, as the system flag is 0. Lena sees the beep with
  // her id but not Samir's, "beep 3 times" is ordinary text, and an unknown system message has no
  // kind.
  expect(kinds(LENA)).toEqual(['enter', 'message', 'beep', undefined, 'message', undefined, 'exit']);
  expect(kinds(SAMIR).slice(2, 4)).toEqual([undefined, 'beep']);
  const days = describeMessages(messages, LENA).map(({ isNewDay }) => isNewDay);
  // Days are compared over all rows, also those without a kind: the fourth starts a day though
  // Lena is not shown its beep.
  expect(days).toEqual([true, false, true, true, false, false, false]);
});

/** In which nobody comes near the first message. */
function createStack() {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe(): void {}
      disconnect(): void {}
    },
  );
  const fixture = TestBed.createComponent(CorePageStack);
  return { fixture, nav: fixture.componentInstance.nav, page: fixture.nativeElement as HTMLElement };
}

test('of thousands of messages that come at once only the last ones are drawn', async () => {
  const { nav, page } = createStack();
  await nav.setRoot('AddonModChatChatPage', { chatId: chatid, courseId: BIOLOGY });
  // The text field appears once the room was entered. Lines written from then on reach the page by
  // polling.
  await vi.waitFor(() => expect(page.querySelector('textarea')).toBeTruthy());
  const { sessionid } = as(SAMIR, 'mod_chat_start_session', { chatid }) as { sessionid: string };
  for (let line = 1; line <= 200; line++) {
    as(SAMIR, 'mod_chat_add_message', { sessionid, message: `Line ${line}.`, beepid: 0 });
  }
  await vi.waitFor(() => expect(page.textContent).toContain('Line 200.'));
  expect(page.textContent).toContain('Line 151.');
  expect(page.textContent).not.toContain('Line 150.');
});

test('whoever could not enter while another tab showed tries again on coming back, and calls people by name once', async () => {
  const { fixture, nav, page } = createStack();
  const isEmpty = vi.fn();
  // Watches each change of the page, because an empty box that shows for a moment would be gone
  // again before a check at the end.
  const observer = new MutationObserver(() => page.querySelector('core-empty-box') && isEmpty());
  observer.observe(page, { childList: true, subtree: true });
  onTestFinished(() => observer.disconnect());
  // Entering before the test has already called the function, so the count is taken as a start.
  const tries = calls('mod_chat_start_session');
  server.control('fail', { function: 'mod_chat_start_session', error: 'The room is closed.' });
  // Set before the page opens, so that its first login fails while the tab is hidden.
  nav.active.set(false);
  await nav.setRoot('AddonModChatChatPage', { chatId: chatid, courseId: BIOLOGY });
  await vi.waitFor(() => expect(calls('mod_chat_start_session')).toBe(tries + 1));
  // Gives the page time to deal with the failed login before its tab shows again.
  await new Promise((resolve) => setTimeout(resolve, 100));
  nav.active.set(true);
  await vi.waitFor(() => expect(page.querySelector('textarea')).toBeTruthy());
  expect(page.querySelector('core-message-list')!.textContent).toContain('addon.mod_chat.messageenter');
  expect(isEmpty).not.toHaveBeenCalled();

  const choose = vi.spyOn(TestBed.inject(CoreNavigation), 'openModal').mockResolvedValue({ talkTo: 'Samir Haddad' });
  for (const times of [1, 2]) {
    page.querySelector<HTMLElement>('ion-button')!.click();
    // The mock counts both rounds, so the second has to wait for two calls.
    await vi.waitFor(() => expect(choose).toHaveBeenCalledTimes(times));
    await fixture.whenStable();
    // Choosing the same person again leaves the greeting as it is and does not put the name there
    // twice.
    expect(page.querySelector('textarea')!.value).toBe('To Samir Haddad: ');
  }
});
