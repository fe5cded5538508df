/*
 * Drives a whole site through its HTTP interface, as an app or a browser would, and checks what
 * comes back. Each test gets a fresh site, signs in for a token, and passes that token to the
 * calls. `site.control` reaches behind the interface to change settings, move the clock, end
 * tokens or read records. The helpers at the top serve all groups, while some groups add their own
 * for files, profiles or browser windows.
 */
import { type Site, createSite } from './app';
import { DEMO_ACCOUNTS } from './demo-accounts';

const { learner, teacher } = DEMO_ACCOUNTS;
/**
 * The id of the demo learner, whose user name is 'lena'.
 */
const LENA = 3;

let site: Site;
// Tests change accounts, settings and the clock, so none may share a site with another.
beforeEach(() => {
  site = createSite();
});

/**
 * Sends a form, not JSON, and returns the body whatever the status, so that refusals can be tested
 * too.
 */
async function requestToken(fields: Record<string, string>) {
  const answer = await site.app.request('/login/token.php', { method: 'POST', body: new URLSearchParams(fields) });
  return answer.json();
}

async function signIn(account = learner): Promise<{ token: string; privatetoken: string }> {
  return requestToken({ ...account, service: 'mobile_app' });
}

/**
 * Expects status 200 even for calls that the site refuses: the refusal stands in the body, as
 * `kind` or `errorcode`.
 */
async function post(address: string, call: object, token = '') {
  const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` };
  const answer = await site.app.request(address, { method: 'POST', headers, body: JSON.stringify(call) });
  expect(answer.status).toBe(200);
  return answer.json();
}

/**
 * Without a `callid` the field is left out of the JSON, and the call is not marked as a repeat of
 * another.
 */
const call = (name: string, token: string, args = {}, callid?: string) =>
  post('/service/call', { function: name, args, callid }, token);
/**
 * For functions that work before anybody has signed in, so no token is passed.
 */
const open = (name: string, args = {}) => post('/service/open', { function: name, args });

describe('signing in', () => {
  test('gives a token for the service that the app asks for', async () => {
    site.control('configure', { name: 'service', value: 'school_app' });
    expect(await open('core_site_get_mobile_plugin')).toEqual({ code: 0, coreSupported: true, service: 'school_app' });

    // The configured name is the one that the site announces, yet 'mobile_app' must go on working
    // beside it.
    for (const service of ['mobile_app', 'school_app']) {
      const { token } = await requestToken({ ...learner, service });
      expect(await call('core_site_get_info', token)).toMatchObject({ userid: LENA, username: 'lena', service });
    }
    expect(await requestToken({ ...learner, service: 'another' })).toMatchObject({ errorcode: 'servicenotavailable' });
  });

  // The last row sends neither name nor password, and must still get a proper error.
  test.each([
    ['a wrong password', { username: 'lena', password: 'wrong' }, 'invalidlogin'],
    ['an unknown user', { username: 'nobody', password: '' }, 'invalidlogin'],
    ['a deleted account', { username: 'tom', password: 'tom-learns' }, 'invalidlogin'],
    ['an account that is not confirmed', { username: 'aiko', password: 'aiko-learns' }, 'notconfirmed'],
    ['the first look of an app', {}, 'invalidlogin'],
  ])('refuses %s', async (_, fields, errorcode) => {
    // `toEqual` allows no further fields, so a token beside the error would fail the test.
    expect(await requestToken({ ...fields, service: 'mobile_app' })).toEqual({ error: expect.any(String), errorcode });
  });

  test('ends with the token', async () => {
    const { token } = await signIn();
    site.control('expire', { userid: LENA, what: 'token' });
    expect(await call('core_site_get_info', token)).toMatchObject({ kind: 'session' });
  });

  test('ends when the app asks for it, with all that it began, and nothing else of the user does', async () => {
    // Two sessions of the same user: the first one is ended below, and the second must outlive it.
    const [{ token, privatetoken }, { token: other }] = [await signIn(), await signIn()];
    const url = `${site.address}/message/index.php`;
    // The address is made with the first token, so a window opened by it belongs to that session.
    const makeAddress = async () => (await call('core_site_get_login_address', token, { privatetoken, url })).address;
    const readCookie = (answer: Response) => answer.headers.get('set-cookie')!.split(';')[0];
    const window = readCookie(await site.app.request(await makeAddress()));
    const form = { method: 'POST', body: new URLSearchParams(learner) };
    // This window is signed in with the password on the page itself, so it does not hang on any
    // token.
    const ownWindow = readCookie(await site.app.request(url, form));
    // Fetched but not opened yet, to show that ending the session also spoils addresses still
    // waiting to be used.
    const unused = await makeAddress();
    // The name 'Marta' on the message page tells a signed-in window from one that is signed out.
    const read = async (cookie: string) => (await site.app.request(url, { headers: { cookie } })).text();
    expect(await read(window)).toContain('Marta');

    const device = { appid: 'app', uuid: 'phone', pushid: 'push', name: '', model: '', platform: '', version: '' };
    await call('core_push_add_device', token, device);
    const headers = { authorization: `Bearer ${token}`, device: 'push' };
    // The push stream stays open while the session lasts, so its text can be read only after the
    // session ends.
    const stream = await site.app.request('/service/push', { headers });

    expect(await call('core_site_finish_session', token, {}, 'end')).toEqual({ status: true });
    // Reading to the end would hang if the site left the stream open. The text is a single empty
    // comment of the event stream, so no message was sent.
    expect(await stream.text()).toBe(':\n\n');
    expect(await call('core_site_get_info', token)).toMatchObject({ kind: 'session' });
    expect(await read(window)).not.toContain('Marta');
    expect((await site.app.request(unused)).status).toBe(403);
    // From here on: what the ended session did not begin must still work, both the user's own
    // window and the other token.
    expect(await read(ownWindow)).toContain('Marta');
    expect(await call('core_site_get_info', other)).toMatchObject({ userid: LENA });
  });
});

describe('calls', () => {
  test('with the same callid are done once', async () => {
    const { token } = await signIn();
    const { token: other } = await signIn(teacher);
    const view = (userToken: string) => call('core_user_log_view', userToken, {}, 'view-1');
    // Three calls leave two views: the learner's repeat is not done again, but the teacher's call
    // with the same `callid` counts as their own.
    expect([await view(token), await view(token), await view(other)]).toEqual(Array(3).fill({ status: true }));
    expect(site.control('read', { record: 'views' })).toHaveLength(2);

    // The connection breaks after the work is done, so the app cannot know whether its call
    // arrived and has to send it again.
    site.control('drop', { function: 'core_user_log_view', when: 'after' });
    const lost = call('core_user_log_view', token, {}, 'view-2');
    await expect(lost).rejects.toThrow();
    expect(await call('core_user_log_view', token, {}, 'view-2')).toEqual({ status: true });
    // The count goes from 2 to 3. It would be 4 if the repeated call had been done anew.
    expect(site.control('read', { record: 'views' })).toHaveLength(3);
  });

  test('that cannot be answered say why', async () => {
    const { token } = await signIn();
    const profile = (args: object) => call('core_user_get_profile', token, args);
    expect(await call('core_nothing_get', token)).toMatchObject({ kind: 'notoffered' });
    // A number sent as text is refused, not converted. The next line does the same with an
    // argument of an unknown name.
    expect(await profile({ userid: '1' })).toMatchObject({ kind: 'refused', errorcode: 'invalidvalue' });
    expect(await profile({ user: 1 })).toMatchObject({ kind: 'refused', errorcode: 'invalidvalue' });
    expect(await profile({ userid: 6 })).toMatchObject({ kind: 'refused', errorcode: 'userdeleted' });

    // Takes the consent back, which blocks other calls until the user accepts the policy.
    // Accepting must work in that state, or nobody could get out of it.
    site.control('write', { record: 'accounts', id: LENA, values: { policyaccepted: false } });
    expect(await profile({})).toMatchObject({ kind: 'policy' });
    expect(await call('core_site_mark_policy_accepted', token)).toEqual({ status: true });
    expect(await profile({})).toMatchObject({ fullname: 'Lena Hoffmann' });

    site.control('maintenance', { on: true, message: '<p>Back at noon.</p>' });
    expect(await profile({})).toMatchObject({ kind: 'maintenance' });
    // The public settings stay readable during maintenance, since the app takes the message for
    // its users from there.
    expect(await open('core_site_get_public_config')).toMatchObject({
      maintenanceenabled: true,
      maintenancemessage: '<p>Back at noon.</p>',
    });
  });

  test('are logged without secrets', async () => {
    const { token, privatetoken } = await signIn();
    const url = `${site.address}/policy`;
    const { address } = await call('core_site_get_login_address', token, { privatetoken, url });
    const log = JSON.stringify(site.control('calls', {}));
    // The address asked for must be in the log. Without this check, an empty log would pass the
    // test as well.
    expect(log).toContain(url);
    // The key is cut out of the answered address, because it would sign in whoever holds it.
    for (const secret of [token, privatetoken, new URL(address).searchParams.get('key')]) {
      expect(log).not.toContain(secret);
    }
  });
});

describe('a profile', () => {
  test('shows how to reach a learner to the teachers only', async () => {
    // Counts the custom fields that the given account sees in the learner's profile. The phone
    // number is such a field.
    const phones = async (account: typeof learner) => {
      const { token } = await signIn(account);
      const { customfields } = await call('core_user_get_profile', token, { userid: LENA, courseid: 2 });
      return customfields.length;
    };
    // Both ask about the same learner in the same course, so the difference comes from who is
    // asking.
    expect(await phones(teacher)).toBe(1);
    expect(await phones({ username: 'samir', password: 'samir-learns' })).toBe(0);
  });

  test('is closed to those who share no course, or not the one asked for', async () => {
    const { token } = await signIn({ username: 'chloe', password: 'chloe-learns' });
    expect(await call('core_user_get_profile', token, { userid: LENA, courseid: 3 })).toMatchObject({
      errorcode: 'nopermission',
    });
  });
});

describe('the own profile', () => {
  const VALUES = { firstname: 'Lena', lastname: 'Diallo', email: 'lena@home.example', phone: '0912', city: 'Bath' };
  const change = async (values: object) => {
    const { token } = await signIn();
    // A new `callid` for each change, or the site could take a second change for a repeat of the
    // first and not do it.
    return call('core_user_update_profile', token, { ...VALUES, address: '', ...values }, crypto.randomUUID());
  };

  test('changes as its owner wants', async () => {
    expect(await change({ userid: LENA })).toMatchObject({ success: true });
    const { token } = await signIn();
    expect(await call('core_site_get_info', token)).toMatchObject({ fullname: 'Lena Diallo' });
    // An array must match in length too, so the profile shows exactly this one custom field.
    expect(await call('core_user_get_profile', token)).toMatchObject({
      email: 'lena@home.example',
      city: 'Bath',
      customfields: [{ shortname: 'Contact', value: '0912' }],
    });
    // Sends the last name alone. The address and city set above must survive.
    await call('core_user_update_profile', token, { lastname: 'Hoffmann' }, crypto.randomUUID());
    expect(await call('core_user_get_profile', token)).toMatchObject({
      fullname: 'Lena Hoffmann',
      email: 'lena@home.example',
      city: 'Bath',
    });
  });

  // Each row replaces one of the good values, so the answer can be put down to that value. Another
  // user's id is refused as a call, while bad values get an ordinary answer with `success: false`.
  test.each([
    { what: "somebody else's", values: { userid: 1 }, answer: { errorcode: 'nopermission' } },
    { what: 'no name', values: { lastname: ' ' }, answer: { success: false } },
    { what: "somebody else's address", values: { email: 'Marta@lindenhill.example' }, answer: { success: false } },
    { what: 'a phone number without digits', values: { phone: ' - ' }, answer: { success: false } },
  ])('does not take $what', async ({ values, answer }) => {
    expect(await change(values)).toMatchObject(answer);
  });
});

describe('files', () => {
  const read = (address: string, headers: Record<string, string> = {}, method = 'GET') =>
    site.app.request(address, { method, headers });

  test('open with the token, the file key, or for everybody', async () => {
    const { token } = await signIn();
    const { userpictureurl, filekey } = await call('core_site_get_info', token);
    const { logourl } = await open('core_site_get_public_config');
    // The same picture is asked for three times: with nothing, with the token, and with the file
    // key in the address.
    expect((await read(userpictureurl)).status).toBe(403);
    expect((await read(userpictureurl, { authorization: `Bearer ${token}` })).status).toBe(200);
    expect((await read(`${userpictureurl}?key=${filekey}`)).status).toBe(200);
    expect((await read(logourl)).headers.get('content-type')).toBe('image/svg+xml');
    expect((await read(logourl.replace('logo.svg', 'none.svg'))).status).toBe(404);

    // The file key must stop working together with the token, though it is sent without it.
    site.control('expire', { userid: LENA, what: 'token' });
    expect((await read(`${userpictureurl}?key=${filekey}`)).status).toBe(403);
  });

  test('are uploaded to a draft area that only its owner reads, whole or in parts', async () => {
    const { token } = await signIn();
    const body = new FormData();
    body.append('itemid', '0');
    // The name tries to leave its folder. Only the last part of it may be kept.
    body.append('file', new File(['0123456789'], '../ten digits.txt'));
    // No content type is set here, because the request adds it with the boundary that separates
    // the parts of the form.
    const headers = { authorization: `Bearer ${token}` };
    const answer = await site.app.request('/service/upload', { method: 'POST', headers, body });
    const { fileurl, filename } = (await answer.json()).files[0];
    expect(filename).toBe('ten digits.txt');

    const { token: other } = await signIn(teacher);
    expect((await read(fileurl, { authorization: `Bearer ${other}` })).status).toBe(403);

    // HEAD tells the length of the file but sends no body.
    const head = await read(fileurl, headers, 'HEAD');
    expect([head.headers.get('content-length'), await head.text()]).toEqual(['10', '']);
    // The ten bytes have the positions 0 to 9, and both ends of a range count: 2-4 gives three
    // bytes. '-2' means the last two, and an end of 99 is cut to 9. A start at 10 lies behind the
    // last byte, so the answer is 416 with only the full length.
    for (const [range, status, text, contentRange] of [
      ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
      ['bytes=7-', 206, '789', 'bytes 7-9/10'],
      ['bytes=-2', 206, '89', 'bytes 8-9/10'],
      ['bytes=5-99', 206, '56789', 'bytes 5-9/10'],
      ['bytes=10-', 416, '', 'bytes */10'],
    ] as const) {
      const part = await read(fileurl, { ...headers, range });
      expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([status, text, contentRange]);
    }
  });
});

describe('a browser window', () => {
  const APP = 'http://app.localhost:8100';
  // Without a body it opens the sign-in page, and with one it sends the filled-in form to the same
  // address.
  const launch = (parameters: Record<string, string>, body?: URLSearchParams) =>
    site.app.request(`/login/launch?${new URLSearchParams({ service: 'mobile_app', ...parameters })}`, {
      method: body ? 'POST' : 'GET',
      body,
    });

  test.each([undefined, 'county'])(
    'signs in to the app with a code that works once (provider %s)',
    async (provider) => {
      // `provider` is left out altogether when undefined, or it would be sent as the text
      // 'undefined'.
      const parameters = { passport: 'mine', return: `${APP}/open`, ...(provider && { provider }) };
      expect((await launch(parameters)).status).toBe(200);
      const refused = await launch(parameters, new URLSearchParams({ ...learner, password: 'wrong' }));
      expect(await refused.text()).toContain('do not match');

      // Signs in and reads code and passport from the address that the browser is sent to. Without
      // a redirect `new URL` throws, which fails the test.
      const back = async () => {
        const answer = await launch(parameters, new URLSearchParams(learner));
        const address = new URL(answer.headers.get('location') ?? '');
        expect(`${address.origin}${address.pathname}`).toBe(`${APP}/open`);
        return Object.fromEntries(address.searchParams) as { code: string; passport: string };
      };
      const signedIn = await back();
      expect(signedIn.passport).toBe('mine');
      const { token } = await open('core_auth_get_token', signedIn);
      expect(await call('core_site_get_info', token)).toMatchObject({ userid: LENA, service: 'mobile_app' });
      // The same code and passport a second time: the first exchange has used the code up.
      expect(await open('core_auth_get_token', signedIn)).toMatchObject({ errorcode: 'invalidkey' });

      // A fresh code, so that the refusal can only come from the passport, which differs from the
      // one that the sign-in began with.
      const { code } = await back();
      expect(await open('core_auth_get_token', { code, passport: 'another' })).toMatchObject({
        errorcode: 'invalidkey',
      });
    },
  );

  test('never takes a code to another origin', async () => {
    const answer = await launch(
      { passport: 'mine', return: 'https://elsewhere.example/' },
      new URLSearchParams(learner),
    );
    // The password is right, so the return address alone causes the refusal. No `location` may be
    // set, as it could carry the code away.
    expect([answer.status, answer.headers.get('location')]).toEqual([400, null]);
  });

  test('is signed in by an address that works once, for a minute', async () => {
    const { token, privatetoken } = await signIn();
    const url = `${site.address}/mod/forum/view.php?id=1`;
    const ask = (wanted: string) => call('core_site_get_login_address', token, { privatetoken, url: wanted });
    // Addresses are made for pages of the site itself only.
    expect(await ask('https://elsewhere.example/')).toMatchObject({ errorcode: 'nopermission' });

    const { address } = await ask(url);
    const opened = await site.app.request(address);
    expect(opened.headers.get('location')).toBe(url);
    // Keeps the name and value of the cookie and drops its attributes, as a browser does when it
    // sends one back.
    const cookie = opened.headers.get('set-cookie')?.split(';')[0] ?? '';
    expect(await (await site.app.request(url, { headers: { cookie } })).text()).toContain('Signed in as Lena Hoffmann');
    // The address was used a few lines above, so it is refused although its minute has not passed.
    expect((await site.app.request(address)).status).toBe(403);

    // A new address that nobody has opened, so only the 61 seconds can be the reason for the
    // refusal.
    const late = await ask(url);
    site.control('clock', { seconds: 61 });
    expect((await site.app.request(late.address)).status).toBe(403);
  });
});
