/*
 * Drives the chat through its site functions and moves the clock by hand, so that silence and
 * weekly sessions can be tested without waiting. The first test follows two people in one room
 * until one of them is sent away; the second checks the computed time of the next session.
 */
import type { ChatMessage } from '@contract/chat';
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import { createSite } from '../app';
import { CHLOE, DANIEL, LENA, SAMIR } from '../seed/course-plans';

const WEEK = 7 * 24 * 60 * 60;

test('whoever is in a chat sees all who come, write and leave, and silence ends a session', () => {
  const site = createSite();
  const chatid = site.state.records.modules.find(({ name }) => name === 'Ask the ranger')!.instance;
  const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
    site.control('act', { userid, function: name, args: { ...args } }) as SiteAnswer<Name>;
  const enter = (userid: number) => act(userid, 'mod_chat_start_session', { chatid }).sessionid;
  const write = (userid: number, sessionid: string, message: string, beepid = 0) =>
    act(userid, 'mod_chat_add_message', { sessionid, message, beepid });
  const lines = (messages: readonly ChatMessage[]) => messages.map(({ userid, message }) => `${userid} ${message}`);
  const presentTo = (userid: number, sessionid: string) =>
    act(userid, 'mod_chat_get_users', { sessionid }).users.map(({ id }) => id);

  expect(() => enter(DANIEL)).toThrow('You are not in this course.');
  const lena = enter(LENA);
  // Time 0 fetches the seeded talks too; the time returned marks where the last check of this test
  // goes on.
  const { messages, chatnewlasttime: lasttime = 0 } = act(LENA, 'mod_chat_get_messages', {
    sessionid: lena,
    lasttime: 0,
  });
  expect(lines(messages).at(-1)).toBe(`${LENA} enter`);
  expect(messages.map(({ timestamp }) => timestamp)).toEqual(messages.map(({ timestamp }) => timestamp).sort());

  site.control('clock', { seconds: 60 });
  const samir = enter(SAMIR);
  // A second session of somebody already there adds no line: the last check expects a single
  // `enter` for him.
  enter(SAMIR);
  write(SAMIR, samir, 'Hello');
  write(SAMIR, samir, '', LENA);
  expect(() => write(SAMIR, samir, ' ')).toThrow('Please write something first.');
  expect(() => write(SAMIR, samir, '', CHLOE)).toThrow('they have left the chat');
  // A session id works only for the user who got it.
  expect(() => write(LENA, samir, 'As somebody else')).toThrow('You have left this chat.');
  expect(presentTo(SAMIR, samir)).toEqual([LENA, SAMIR]);

  site.control('clock', { seconds: 60 });
  // LENA was last heard 120 seconds ago, more than the 90 allowed; SAMIR asked only 60 seconds
  // ago.
  expect(presentTo(SAMIR, samir)).toEqual([SAMIR]);
  expect(() => write(LENA, lena, 'Too late')).toThrow('You have left this chat.');
  const news = act(SAMIR, 'mod_chat_get_messages', { sessionid: samir, lasttime });
  // The `enter` of LENA is missing since it bears the very second of `lasttime`, and only later
  // lines are sent.
  expect(lines(news.messages)).toEqual([`${SAMIR} enter`, `${SAMIR} Hello`, `${SAMIR} beep ${LENA}`, `${LENA} exit`]);
});

test('the next session of a chat moves on when one is over', () => {
  const site = createSite();
  const { courseid } = site.state.records.modules.find(({ name }) => name === 'Ask the ranger')!;
  const next = () => {
    const answer = site.control('act', {
      userid: LENA,
      function: 'mod_chat_get_chats_by_courses',
      args: { courseids: [courseid] },
    });
    return (answer as SiteAnswer<'mod_chat_get_chats_by_courses'>).chats[0].chattime;
  };
  const first = next();
  expect(new Date(first * 1000).toUTCString()).toContain(' 16:00:00');
  expect(first - site.state.now()).toBeGreaterThanOrEqual(0);
  expect(first - site.state.now()).toBeLessThanOrEqual(WEEK);
  // Two whole weeks pass, so the next session moves by exactly as much, whatever the hour of the
  // run.
  site.control('clock', { seconds: 2 * WEEK });
  expect(next()).toBe(first + 2 * WEEK);
});
