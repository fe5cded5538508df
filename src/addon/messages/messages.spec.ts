import { TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreScreens } from '@core/services/screens.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { userFeature } from '@core/user/user.feature';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonMessagesOfflineProvider } from './messages-offline.service';
import { AddonMessagesSync } from './messages-sync.service';
import { messagesFeature } from './messages.feature';
import { AddonMessagesProvider } from './messages.service';

let app: TestApp;

beforeEach(async () => {
  app = await startApp([messagesFeature, userFeature]);
});

const messages = () => TestBed.inject(AddonMessagesProvider);
const sync = () => TestBed.inject(AddonMessagesSync);
/** What lies on the site of what Lena wrote to them, oldest first. */
const arrived = (useridto: number) =>
  app.server.state.records.messages
    .filter((message) => message.useridfrom === LENA && message.useridto === useridto)
    .map(({ text }) => text);
const write = (userid: number, text: string) =>
  app.server.control('act', { userid, function: 'core_message_add_message', args: { touserid: LENA, text } });

test('a conversation comes page by page, none missing and none twice', async () => {
  const held: { id?: number; read: number; useridfrom: number; timecreated: number }[] = [];
  const count = (isReceived: boolean, read: number) =>
    held.filter((message) => (message.useridfrom === SAMIR) === isReceived && message.read === read).length;
  let more = true;
  while (more) {
    const offsets = [count(true, 0), count(true, 1), count(false, 0), count(false, 1)] as const;
    const page = await messages().getDiscussion(SAMIR, held.length > 0, ...offsets);
    expect(held.every(({ timecreated }) => timecreated >= page.messages.at(-1)!.timecreated)).toBe(true);
    held.push(...page.messages);
    more = page.canLoadMore;
  }
  const all = app.server.state.records.messages.filter(({ useridfrom, useridto }) =>
    [useridfrom, useridto].every((user) => [LENA, SAMIR].includes(user)),
  );
  expect(all.length).toBeGreaterThan(AddonMessagesProvider.LIMIT_MESSAGES);
  expect(
    messages()
      .sortMessages(held)
      .map(({ id }) => id),
  ).toEqual(all.map(({ id }) => id));
});

test('what is written without a network leaves in its order, with a pause, also after a restart', async () => {
  app.server.reached = false;
  const texts = ['a < b', 'Second', 'Third\nline'];
  for (const text of texts) {
    expect(await messages().sendMessage(CHLOE, text)).toMatchObject({ sent: false, message: { smallmessage: text } });
  }
  await app.restart();
  app.server.reached = true;
  const before = arrived(CHLOE);
  const { messages: shown } = await messages().getDiscussion(CHLOE);
  expect(shown.filter(({ pending }) => pending).map(({ text }) => text)).toEqual([
    'a &lt; b',
    'Second',
    'Third<br>line',
  ]);
  expect((await messages().getDiscussions())[0].message).toMatchObject({ user: CHLOE, message: texts[2] });

  // The network is back, and the next message must not overtake them.
  const synced = vi.fn();
  TestBed.inject(CoreEventsProvider).on(AddonMessagesSync.AUTO_SYNCED, synced);
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const sending = sync().syncAll(app.site.getId());
  const fourth = messages().sendMessage(CHLOE, 'Fourth');
  await vi.advanceTimersByTimeAsync(900);
  expect(arrived(CHLOE)).toEqual([...before, texts[0]]);
  await vi.advanceTimersByTimeAsync(3000);
  await sending;
  expect(await fourth).toMatchObject({ sent: true });
  expect(arrived(CHLOE)).toEqual([...before, ...texts, 'Fourth']);
  expect(synced).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: CHLOE }));
  expect(await messages().sendMessage(CHLOE, 'Fifth')).toMatchObject({ sent: true });
});

test('what waits stands where the site would put it, whatever the device takes for the time', async () => {
  app.server.control('clock', { seconds: 2 * 60 * 60 });
  write(CHLOE, 'When do you come?');
  await messages().getDiscussion(CHLOE);
  app.server.reached = false;
  await messages().sendMessage(CHLOE, 'At six.');
  const { messages: shown } = await messages().getDiscussion(CHLOE);
  expect(
    messages()
      .sortMessages(shown)
      .slice(-2)
      .map(({ text }) => text),
  ).toEqual(['When do you come?', 'At six.']);
});

test('a lost answer makes no second message, and one that follows at once does not overtake', async () => {
  app.server.control('drop', { function: 'core_message_add_message', when: 'after', times: 10 });
  const before = arrived(CHLOE);
  const results = await Promise.all(['One', 'Two'].map((text) => messages().sendMessage(CHLOE, text)));
  expect(results.map(({ sent }) => sent)).toEqual([false, false]);
  app.server.control('calm', {});
  await sync().syncAll(app.site.getId());
  expect(arrived(CHLOE)).toEqual([...before, 'One', 'Two']);
});

test('who says the same twice sees both, though only the first has arrived', async () => {
  app.server.reached = false;
  await messages().sendMessage(CHLOE, 'Hello?');
  await messages().sendMessage(CHLOE, 'Hello?');
  app.server.reached = true;
  const before = arrived(CHLOE).length;
  const sending = sync().syncAll(app.site.getId());
  await vi.waitFor(() => expect(arrived(CHLOE)).toHaveLength(before + 1));
  app.server.control('drop', { function: 'core_message_add_message', when: 'before', times: 2 });
  await expect(sending).rejects.toBeDefined();
  const { messages: shown } = await messages().getDiscussion(CHLOE);
  expect(shown.slice(-2).map(({ text, pending }) => [text, pending])).toEqual([
    ['Hello?', undefined],
    ['Hello?', true],
  ]);
});

test('a message that is on its way when the app ends arrives once', async () => {
  const before = arrived(CHLOE);
  const milliseconds = 500;
  app.server.control('delay', { function: 'core_message_add_message', milliseconds });
  void messages()
    .sendMessage(CHLOE, 'On my way')
    .catch(() => undefined);
  await vi.waitFor(async () => expect(await sync().getStored(CHLOE)).toHaveLength(1));
  await app.restart();
  await vi.waitFor(() => expect(arrived(CHLOE)).toHaveLength(before.length + 1));
  await sync().syncAll(app.site.getId());
  expect([arrived(CHLOE), await sync().getStored(CHLOE)]).toEqual([[...before, 'On my way'], []]);
});

test('a message that was deleted elsewhere meanwhile can be deleted', async () => {
  write(CHLOE, 'Wrong number');
  const { id: messageid, ...message } = (await messages().getDiscussion(CHLOE)).messages.at(-1)!;
  app.server.control('act', { userid: LENA, function: 'core_message_delete_message', args: { messageid } });
  await messages().deleteMessage({ ...message, id: messageid });
  app.server.control('fail', { function: 'core_message_delete_message', error: 'Not now.' });
  await expect(messages().deleteMessage({ ...message, id: messageid })).rejects.toMatchObject({ error: 'Not now.' });
});

test('a full device sends messages too', async () => {
  vi.spyOn(TestBed.inject(AddonMessagesOfflineProvider), 'save').mockRejectedValue(new Error());
  expect(await messages().sendMessage(CHLOE, 'No room left')).toMatchObject({ sent: true });
  expect(arrived(CHLOE)).toContain('No room left');
});

test('a refused message stays in its place, and its writer hears who does not take it', async () => {
  const block = { userid: LENA, blocked: true };
  app.server.control('act', { userid: MARTA, function: 'core_message_mark_user_blocked', args: block });
  const before = arrived(MARTA);
  expect(await messages().sendMessage(MARTA, 'Are <b>you</b> there?')).toMatchObject({ sent: false });
  await sync().syncAll(app.site.getId());
  expect(await TestBed.inject(CoreSyncProvider).getWarnings('AddonMessagesSync', MARTA, app.site.getId())).toEqual([
    'addon.messages.warningmessagenotsent',
  ]);

  app.server.control('act', {
    userid: MARTA,
    function: 'core_message_mark_user_blocked',
    args: { ...block, blocked: false },
  });
  expect(await messages().sendMessage(MARTA, 'Hello!')).toMatchObject({ sent: true });
  const { messages: shown } = await messages().getDiscussion(MARTA);
  const { refused, pending, text } = shown.at(-1)!;
  expect([text, pending, refused!.reason]).toEqual([
    'Are &lt;b&gt;you&lt;/b&gt; there?',
    false,
    'Marta does not take messages from you.',
  ]);
  await refused!.sendAgain();
  expect([arrived(MARTA), await sync().getStored(MARTA)]).toEqual([[...before, 'Hello!', 'Are <b>you</b> there?'], []]);
});

test('a conversation shows before the site has heard that it was read', async () => {
  write(MARTA, 'Did you find the frogs?');
  app.server.control('delay', { function: 'core_message_mark_all_messages_read', milliseconds: 60_000 });
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonMessagesDiscussionPage', { userId: MARTA });
  await vi.waitFor(() => expect(fixture.nativeElement.textContent).toContain('Did you find the frogs?'));
});

test('what was read does not count as new though a screen shows what is known on a slow network', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  expect(await messages().getUnreadConversationsCount()).toBe(2);
  await messages().markAllMessagesRead(MARTA);
  app.server.control('delay', { function: 'core_message_get_unread_count', milliseconds: 8000 });
  const counting = TestBed.inject(CoreScreens).read(() => messages().getUnreadConversationsCount(), vi.fn());
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await counting).toBe(1);
});

test('what is unread is counted by conversation', async () => {
  expect(await messages().getUnreadConversationsCount()).toBe(2);
  write(MARTA, 'One more thing.');
  write(CHLOE, 'Hello!');
  expect(await messages().getUnreadConversationsCount()).toBe(3);
  await messages().markAllMessagesRead(MARTA);
  expect(await messages().getUnreadConversationsCount()).toBe(2);
  expect((await messages().getDiscussions()).map(({ unread, message }) => [message.user, unread])).toEqual(
    expect.arrayContaining([
      [MARTA, false],
      [CHLOE, true],
    ]),
  );
});
