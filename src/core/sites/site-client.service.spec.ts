/*
 * Tests what `CoreSiteClient` makes of good, bad and lost answers. Each test gets a new test site,
 * tells it through `server.control` how to behave, and then calls it by `callOpen` or `call`.
 * Failures must come out as `unreachable` with a text for the cause, and good answers must be
 * complete enough to be read without asking.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Network } from '@platform/network';
import { type TestSite, openTestSite } from '@testing/test-site';
import { CoreSiteClient } from './site-client.service';

const CONFIG = 'core_site_get_public_config';

let server: TestSite;
/**
 * Injects the client at the time of the call, so that a test can still replace a provider before.
 */
const getConfig = () => TestBed.inject(CoreSiteClient).callOpen(server.address, CONFIG, {});

beforeEach(() => {
  server = openTestSite();
});

test.each<[string, string, () => unknown]>([
  ['no connection', 'core.cannotconnect', () => server.control('drop', { when: 'before' })],
  ['a broken server', 'core.siteproblem', () => server.control('fail', { function: CONFIG, status: 503 })],
  ['an unknown address', 'core.nolearningsite', () => server.control('fail', { function: CONFIG, status: 404 })],
  ['a web page', 'core.nolearningsite', () => server.control('fail', { function: CONFIG, status: 200 })],
  ['another record', 'core.nolearningsite', () => server.control('answer', { function: CONFIG, answer: { ok: 1 } })],
])('%s means that the site is not reached, and says why', async (_, error, disturb) => {
  disturb();
  await expect(getConfig()).rejects.toMatchObject({ kind: 'unreachable', error });
  // The disturbance holds for one call, and the client must not hold the failure against the site.
  expect(await getConfig()).toMatchObject({ enablewebservices: true });
});

test.each(['core_message_get_conversations', 'core_message_add_message', 'core_message_delete_message'] as const)(
  'a broken site that answers %s with a record of its own has neither told nor done anything',
  async (name) => {
    const answers = [
      { error: 'The database is down', status: true },
      { message: 'The database is down', status: 500 },
    ];
    // A question is recognised as failed by its `error` field alone, so the second record would
    // pass as an answer to it. A change needs more: the field that proves it or, where none is
    // known, a `status` that is a boolean, which 500 is not.
    for (const answer of name.includes('_get_') ? answers.slice(0, 1) : answers) {
      server.control('answer', { function: name, answer });
      const call = TestBed.inject(CoreSiteClient).call(server.address, '', name, {} as never);
      await expect(call).rejects.toMatchObject({ kind: 'unreachable' });
    }
  },
);

test('what the site says is done counts as done, though it tells no time of it', async () => {
  // This function has no entry among the proofs, so the boolean `status` is what makes the answer
  // count.
  const name = 'mod_workshop_save_assessment_evaluation';
  server.control('answer', { function: name, answer: { status: true } });
  const call = TestBed.inject(CoreSiteClient).call(server.address, '', name, {} as never);
  expect(await call).toEqual({ status: true });
});

test('a site that never answers is given up', async () => {
  // A real signal that ends after 10 ms, made before `timeout` is replaced. The client gets it in
  // place of its own, so the test need not wait for the full time.
  const soon = AbortSignal.timeout(10);
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(soon);
  vi.stubGlobal('fetch', async (_: string, { signal }: { signal: AbortSignal }) => {
    // A signal that has ended already fires no `abort` event any more, and the promise below would
    // stay open for ever.
    signal.throwIfAborted();
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  });
  await expect(getConfig()).rejects.toMatchObject({ kind: 'unreachable', error: 'core.sitenoanswer' });
});

test('a device without a network does not try', async () => {
  // Has to come before the first injection, after which Angular refuses to change the module.
  TestBed.configureTestingModule({ providers: [{ provide: Network, useValue: { online: signal(false) } }] });
  await expect(getConfig()).rejects.toMatchObject({ kind: 'unreachable', error: 'core.networkerrormsg' });
  expect(server.control('calls', {})).toEqual([]);
});

test('fields that the app reads without asking are there in every answer', async () => {
  // Just the two fields without which the answer is of no use. The expected ones below come from
  // the defaults.
  server.control('answer', { function: CONFIG, answer: { enablewebservices: true, enablemobilewebservice: true } });
  expect(await getConfig()).toMatchObject({ identityproviders: [], disabledfeatures: '', sitename: '' });
});

test('the configuration holds texts, whatever the site sends', async () => {
  const answer = {
    tool_mobile_forcelogout: true,
    disabledfeatures: ['CoreCourses'],
    numsections: '2',
    sitepolicy: null,
  };
  server.control('answer', { function: 'tool_mobile_get_config', answer });
  const read = TestBed.inject(CoreSiteClient).call(server.address, '', 'tool_mobile_get_config', {});
  // `true` becomes `1` by way of its number, a text stays as it is, and a list or `null` becomes
  // an empty text.
  const texts = { tool_mobile_forcelogout: '1', disabledfeatures: '', numsections: '2', sitepolicy: '' };
  expect(await read).toEqual(texts);
});

test('a site has no endless name', async () => {
  server.control('configure', { name: 'sitename', value: 'Pond '.repeat(1000) });
  // `Pond ` has 5 characters, so 51 of them make exactly the 255 that are kept. The ellipsis comes
  // on top.
  expect((await getConfig()).sitename).toBe(`${'Pond '.repeat(51)}…`);
});

test('what changes something is done once, however often its answer is lost', async () => {
  const client = TestBed.inject(CoreSiteClient);
  const start = (email: string) =>
    client.callOpen(server.address, 'core_auth_start_password_reset', { username: '', email });
  const mails = () => server.state.records.outbox.length;
  const { email } = server.state.records.accounts[0];

  // The site does its work but the answer is lost. The client makes up for one such loss by
  // itself, and still one mail is sent.
  server.control('drop', { when: 'after' });
  expect(await start(email)).toMatchObject({ status: expect.any(String) });
  expect(mails()).toBe(1);

  // Two losses in a row are too many, and the call fails although the site has sent the second
  // mail. The next call for the same address counts as its repetition, so there are 2 mails and
  // not 3. Once that has been answered, the same call is a new wish and sends the third.
  server.control('drop', { when: 'after', times: 2 });
  await expect(start(email)).rejects.toMatchObject({ kind: 'unreachable' });
  await start(email);
  expect(mails()).toBe(2);
  await start(email);
  expect(mails()).toBe(3);
});
