import type { SignupArgs } from '@contract/accounts';
import { type Site, createSite } from './app';

const LENA = 3;
const LENAS_PHONE = '+44 20 7946 0103';
const NEW: SignupArgs = {
  username: 'noor',
  password: 'noor-learns',
  firstname: 'Noor',
  lastname: 'Rahimi',
  email: 'noor@home.example',
  city: 'Linden Hill',
  country: 'GB',
  customprofilefields: [
    { type: 'text', name: 'profile_field_Contact', value: '09123456789' },
    { type: 'menu', name: 'profile_field_type', value: 'Learner' },
  ],
  phone: '',
  otp: '',
};
const EMPTY: SignupArgs = {
  username: '',
  password: '',
  firstname: '',
  lastname: '',
  email: '',
  city: '',
  country: '',
  customprofilefields: [],
  phone: '',
  otp: '',
};

let site: Site;
beforeEach(() => {
  site = createSite();
});

async function open(name: string, args = {}) {
  const headers = { 'content-type': 'application/json' };
  const body = JSON.stringify({ function: name, args });
  return (await site.app.request('/service/open', { method: 'POST', headers, body })).json();
}

async function signIn(username: string, password: string): Promise<string> {
  const body = new URLSearchParams({ username, password, service: 'mobile_app' });
  const { token, errorcode } = await (await site.app.request('/login/token.php', { method: 'POST', body })).json();
  return token ? 'signed in' : errorcode;
}

const signUp = (args: Partial<SignupArgs>) => open('auth_email_signup_user', { ...EMPTY, ...args });
const lastMessage = () => site.control('outbox', {}).at(-1)!;
const lastLink = () => /http\S+/.exec(lastMessage().text)![0];
/** A code that is not the one that was sent. */
const otherThan = (code: string) => code.replace(/^./, (first) => String((Number(first) + 1) % 10));

test('a new account is closed until the code that its phone got confirms it', async () => {
  expect(await signUp(NEW)).toEqual({ success: true, warnings: [] });
  expect(await signIn('noor', 'noor-learns')).toBe('notconfirmed');

  expect(await signUp({ phone: '0912 345 6789' })).toMatchObject({ success: true });
  const code = lastMessage().code!;
  expect(code).toMatch(/^\d{6}$/);
  expect(await signUp({ phone: '09123456789', otp: otherThan(code) })).toMatchObject({ success: false });
  expect(await signIn('noor', 'noor-learns')).toBe('notconfirmed');

  expect(await signUp({ phone: '09123456789', otp: code })).toMatchObject({ success: true });
  expect(await signIn('noor', 'noor-learns')).toBe('signed in');
  expect(await signUp({ phone: '09123456789', otp: code })).toMatchObject({ success: false });
});

test('who sends the form again before that gets the same account, as written last', async () => {
  const [, type] = NEW.customprofilefields;
  const contact = { type: 'text', name: 'profile_field_Contact', value: '+44 20 7946 0555' };
  await signUp(NEW);
  expect(await signUp({ ...NEW, password: 'another-1' })).toMatchObject({ success: false });
  expect(await signUp({ ...NEW, customprofilefields: [contact, type] })).toEqual({ success: true, warnings: [] });
  expect(site.control('read', { record: 'accounts', where: { username: 'noor' } })).toHaveLength(1);

  await signUp({ phone: contact.value });
  expect(await signUp({ phone: contact.value, otp: lastMessage().code! })).toMatchObject({ success: true });
  expect(await signUp(NEW)).toMatchObject({ success: false });
});

test('the link of the mail confirms an account once, and goes on to the site only', async () => {
  await signUp({ ...NEW, redirect: `${site.address}/login/launch?passport=1` });
  const link = lastLink();
  const { headers } = await site.app.request(link);
  expect(headers.get('location')).toBe(`${site.address}/login/launch?passport=1`);
  expect(await signIn('noor', 'noor-learns')).toBe('signed in');
  expect((await site.app.request(link)).status).toBe(403);

  await signUp({ ...NEW, username: 'another', email: 'another@home.example', redirect: 'https://elsewhere.example' });
  expect((await site.app.request(lastLink())).status).toBe(200);
});

test.each<[string, Partial<SignupArgs>, string]>([
  ['a taken name', { username: 'lena' }, 'username'],
  ['a name with capitals', { username: 'Noor' }, 'username'],
  ['a weak password', { password: 'noorlearns' }, 'password'],
  ['a missing name', { lastname: ' ' }, 'firstname'],
  ['a known e-mail address', { email: 'LENA@lindenhill.example' }, 'email'],
  ['a missing profile field', { customprofilefields: [NEW.customprofilefields[1]] }, 'Contact'],
  [
    'an option that does not exist',
    { customprofilefields: [NEW.customprofilefields[0], { type: 'menu', name: 'profile_field_type', value: 'Cat' }] },
    'type',
  ],
])('the sign-up refuses %s', async (_, change, item) => {
  const answer = await signUp({ ...NEW, ...change });
  expect(answer).toEqual({ success: false, warnings: [{ item, message: expect.any(String) }] });
  expect(site.control('read', { record: 'accounts', where: { confirmed: false } })).toHaveLength(1);
});

test('a captcha answer serves one account', async () => {
  site.control('configure', { name: 'recaptchapublickey', value: 'key' });
  const ask = async (fields?: Record<string, string>) => {
    const request = fields && { method: 'POST', body: new URLSearchParams(fields) };
    return (await site.app.request('/login/captcha.php?lang=es', request)).text();
  };
  const read = (page: string) => ({
    id: /name="id" value="(\w+)"/.exec(page)![1],
    terms: /(\d) \+ (\d)/.exec(page)!.slice(1).map(Number),
  });
  const first = read(await ask());
  const second = read(await ask({ id: first.id, answer: '99' }));
  const page = await ask({ id: second.id, answer: `${second.terms[0] + second.terms[1]}` });
  const recaptcharesponse = /"answer":"(\w+)"/.exec(page)![1];

  const refusal = { success: false, warnings: [{ message: 'incorrect-captcha-sol' }] };
  expect(await signUp(NEW)).toMatchObject(refusal);
  expect(await signUp({ ...NEW, username: 'lena', recaptcharesponse })).toMatchObject({ success: false });
  expect(await signUp({ ...NEW, recaptcharesponse })).toMatchObject({ success: true });
  const next = { username: 'next', email: '', recaptcharesponse };
  expect(await signUp({ ...NEW, ...next })).toMatchObject(refusal);
});

describe('a new password', () => {
  const phone = LENAS_PHONE;
  const check = (code: string) => open('core_auth_check_phone_code', { phone, code });
  const change = (code: string, more = {}) =>
    open('core_auth_update_password', { userid: LENA, password: 'new-secret', phone, code, ...more });

  async function requestCode(): Promise<string> {
    expect(await open('core_auth_start_phone_reset', { phone })).toMatchObject({ status: 'phonenofound' });
    return lastMessage().code!;
  }

  test('needs the code of that account, which serves once', async () => {
    const code = await requestCode();
    expect(await check(code)).toEqual({ status: 'codefound', notice: JSON.stringify({ userid: LENA }) });
    for (const more of [{ code: '' }, { code: otherThan(code) }, { userid: 1 }, { password: 'short' }]) {
      expect(await change(code, more)).not.toMatchObject({ status: 'changepassword' });
    }
    expect(await signIn('lena', 'lena-learns')).toBe('signed in');

    expect(await change(code)).toMatchObject({ status: 'changepassword' });
    expect(await signIn('lena', 'new-secret')).toBe('signed in');
    expect(await change(code, { password: 'next-secret' })).toMatchObject({ status: 'coderefused' });
    expect(await signIn('lena', 'lena-learns')).toBe('invalidlogin');
  });

  test('is refused for a code that is too old, was guessed at, or was replaced', async () => {
    const old = await requestCode();
    site.control('clock', { seconds: 601 });
    expect(await check(old)).toMatchObject({ status: 'coderefused' });

    let guessed = '';
    for (let tries = 0; tries < 5; tries++) {
      guessed = await requestCode();
      await check(otherThan(guessed));
    }
    expect(await check(guessed)).toMatchObject({ status: 'coderefused' });
    expect(await change(guessed)).toMatchObject({ status: 'coderefused' });
    expect(await open('core_auth_start_phone_reset', { phone })).toMatchObject({ kind: 'refused' });
    site.control('clock', { seconds: 601 });

    const replaced = await requestCode();
    const latest = await requestCode();
    expect(await check(replaced)).toMatchObject({ status: 'coderefused' });
    expect(await check(latest)).toMatchObject({ status: 'codefound' });
  });

  test.each([
    ['a phone', { username: 'lena' }, { status: 'smssent', notice: LENAS_PHONE }],
    ['no account', { email: 'who@home.example' }, { status: 'dataerror', warnings: [{ item: 'email' }] }],
    ['an account that waits', { username: 'aiko' }, { status: 'usererror' }],
  ])('starts with a name or an address: %s', async (_, args, answer) => {
    expect(await open('core_auth_start_password_reset', { username: '', email: '', ...args })).toMatchObject(answer);
  });

  test('comes by mail to those without a phone', async () => {
    await open('core_auth_start_password_reset', { username: 'chloe', email: '' });
    const choose = (password: string) =>
      site.app.request(lastLink(), { method: 'POST', body: new URLSearchParams({ password }) });
    await choose('short');
    expect(await signIn('chloe', 'short')).toBe('invalidlogin');
    await choose('new-secret');
    expect(await signIn('chloe', 'new-secret')).toBe('signed in');
    expect((await choose('next-secret')).status).toBe(403);
  });
});

test('the age that is asked depends on the country', async () => {
  const isMinor = async (age: number, country: string) => (await open('core_auth_is_minor', { age, country })).status;
  expect([await isMinor(15, 'GB'), await isMinor(16, 'GB'), await isMinor(15, 'ES')]).toEqual([true, false, false]);
});
