/*
 * Plays several users against one site to check who may write to whom and what each of them then
 * finds. The steps build on each other: a message added by hand opens the way for an answer, and a
 * deleted one is searched for again.
 */
import { createSite } from '../../app';
import { DANIEL, INES, LENA, MARTA, SAMIR } from '../../seed/course-plans';

/**
 * Writing to this account is expected to fail because it no longer exists.
 */
const TOM = 6;

test('people write to those whom they meet, and see and delete for themselves only', () => {
  const site = createSite();
  const act = (userid: number, name: 'add_message' | 'delete_message' | 'search_messages', args: object) =>
    site.control('act', { userid, function: `core_message_${name}`, args: { ...args } });
  const write = (userid: number, touserid: number, text = 'Hello!') =>
    (act(userid, 'add_message', { touserid, text }) as { messageid: number }).messageid;
  const find = (userid: number, text: string) =>
    (act(userid, 'search_messages', { text }) as { results: { messageid: number }[] }).results.length;

  expect(() => write(LENA, INES)).toThrow('You may not see this profile.');
  // Whoever was written to may answer.
  site.control('add', {
    record: 'messages',
    values: { id: 900, useridfrom: INES, useridto: LENA, text: 'A club for you?', deletedby: [] },
  });
  // The same call as the refused one above; it would throw and fail the test if the message from
  // Ines made no difference.
  write(LENA, INES);
  expect(() => write(LENA, TOM)).toThrow('This account no longer exists.');
  expect(() => write(LENA, LENA)).toThrow();
  expect(() => write(LENA, MARTA, ' \n')).toThrow();
  expect(() => write(LENA, MARTA, 'a'.repeat(5000))).toThrow();

  const messageid = write(LENA, SAMIR, 'A secret place');
  // Capitals in the search check that case does not matter.
  expect([LENA, SAMIR, DANIEL].map((userid) => find(userid, 'SECRET'))).toEqual([1, 1, 0]);
  expect(() => act(DANIEL, 'delete_message', { messageid })).toThrow('There is no such message.');
  act(LENA, 'delete_message', { messageid });
  expect([LENA, SAMIR].map((userid) => find(userid, 'secret'))).toEqual([0, 1]);
});
