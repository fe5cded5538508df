import { createHash } from 'node:crypto';
import { TestBed } from '@angular/core/testing';
import type { SiteInfo } from '@contract/site';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { DeviceError } from '@platform/device-error';
import { KeyValueStore } from '@platform/key-value-store';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { MemoryDevice } from '@testing/memory-device';
import { signIn } from '@testing/sign-in';
import { type TestSite, openTestSite } from '@testing/test-site';
import { CoreFarewellProvider } from './farewell.service';
import { CoreSitesLeftovers } from './sites-leftovers.service';
import { CoreSite } from './site';
import { CoreSitesProvider } from './sites.service';
import { CoreStoredSites } from './stored-sites.service';

const SITE_EVENTS = [
  CoreEventsProvider.LOGIN,
  CoreEventsProvider.LOGOUT,
  CoreEventsProvider.SITE_ADDED,
  CoreEventsProvider.SITE_DELETED,
  CoreEventsProvider.SESSION_EXPIRED,
];

let server: TestSite;
let device: MemoryDevice;
let sites: CoreSitesProvider;
let heard: string[];

function startApp(): void {
  device.startApp();
  sites = TestBed.inject(CoreSitesProvider);
  heard = [];
  SITE_EVENTS.forEach((name) => TestBed.inject(CoreEventsProvider).on(name, () => heard.push(name)));
}

const signInLena = async () => (await signIn(server)).getId();
const signInMarta = async () => (await signIn(server, DEMO_ACCOUNTS.teacher)).getId();

beforeEach(() => {
  server = openTestSite();
  device = new MemoryDevice();
  startApp();
});

test('an account is stored, and current again after a restart without a network, with what it had read', async () => {
  const id = await signInLena();
  expect(id).toBe(createHash('md5').update(`${server.address}lena`).digest('hex'));
  expect(heard).toEqual(['site_added', 'login']);
  const { fullname } = await sites.getCurrentSite()!.read('core_user_get_profile', {});

  server.reached = false;
  startApp();
  expect(sites.isLoggedIn()).toBe(false);
  // A start waits for no database.
  const query = vi.spyOn(device.databases, 'query').mockReturnValue(new Promise(() => {}));
  await sites.restoreSession();
  query.mockRestore();
  expect(heard).toEqual(['login']);
  expect(sites.isLoggedIn()).toBe(true);
  expect(sites.getCurrentSiteId()).toBe(id);
  expect(sites.getCurrentSite()!.getInfo()!.fullname).toBe(fullname);
  expect(sites.getCurrentSite()!.getStoredConfig('numsections')).toBe('1');
  expect(await sites.getCurrentSite()!.read('core_user_get_profile', {})).toMatchObject({ fullname });
  await expect(sites.restoreSession()).rejects.toBeUndefined();
});

test('a device that never had a site, or may not keep one, answers without its databases', async () => {
  const query = vi.spyOn(device.databases, 'query');
  await sites.restoreSession();
  expect(await sites.hasSites()).toBe(false);
  vi.spyOn(device.files, 'read').mockRejectedValue(new DeviceError('storagerefused'));
  expect(await sites.hasSites()).toBe(false);
  expect(query).not.toHaveBeenCalled();
});

test('tokens and file keys lie encrypted, and an account whose key was lost asks for a new sign-in', async () => {
  const id = await signInLena();
  const { token, privateToken, infos } = sites.getCurrentSite()!;
  const rows = JSON.stringify(await TestBed.inject(CoreAppProvider).getDB().getAllRecords('sites'));
  for (const stored of [rows, await (await device.files.read('sites/session')).text()]) {
    expect(stored).toContain('Lena Hoffmann');
    expect([token, privateToken, infos!.filekey].filter((secret) => stored.includes(secret))).toEqual([]);
  }
  startApp();
  await sites.restoreSession();
  expect(sites.getCurrentSite()!.infos).toEqual(infos);

  device.secrets.lost = true;
  startApp();
  await sites.restoreSession();
  expect(sites.getCurrentSite()!.isLoggedOut()).toBe(true);
  device.secrets.lost = false;
  await sites.updateSiteTokenBySiteId(id, token, privateToken);
  startApp();
  await sites.loadSite(id);
  expect(sites.getCurrentSite()!.isLoggedOut()).toBe(false);
  expect(sites.getCurrentSite()!.getToken()).toBe(token);
});

test('an id belongs to one account, whatever other names and sites come to the same one', async () => {
  const lena = await signInLena();
  const { userid: ownId } = sites.getCurrentSite()!.getInfo()!;
  const beKnownAs = (username: string, userid = ownId, names: { firstname?: string; lastname?: string } = {}) => {
    const info = { ...sites.getCurrentSite()!.getInfo()!, username, userid, ...names, functions: [] };
    vi.spyOn(CoreSite.prototype, 'fetchSiteInfo').mockResolvedValueOnce(info);
  };
  const signInAt = async (address: string, ...user: Parameters<typeof beKnownAs>) => {
    beKnownAs(...user);
    return sites.newSite(address, 'token');
  };
  // Its low bytes are those of "lena".
  const double = await signInAt(server.address, 'ɬťɮš', 98);
  const impostor = await signInAt('https://impostor.example', 'lena');
  // The school has given the name to somebody else.
  const successor = await signInAt(server.address, 'lena', 99);
  // The site was set up anew, and has given her number to somebody else.
  const kim = { firstname: 'Kim', lastname: 'Berg' };
  const newcomer = await signInAt(server.address, 'kim', ownId, kim);
  expect(new Set([lena, double, impostor, successor, newcomer]).size).toBe(5);
  beKnownAs('kim', ownId, kim);
  await expect(sites.renewToken(lena, 'token')).rejects.toMatchObject({ error: 'core.login.otheraccount' });

  startApp();
  await sites.loadSite(lena);
  expect(await signInAt(`${server.address}/`, 'lena')).toBe(lena);
  expect(await signInAt(server.address, 'leo.hoffmann', ownId, { firstname: 'Leo' })).toBe(lena);
  expect(await signInAt(server.address, 'ɬťɮš', 98)).toBe(double);
  expect(await signInAt('https://impostor.example', 'lena')).toBe(impostor);
  expect(await signInAt(server.address, 'lena', 99)).toBe(successor);
  expect(await signInAt(server.address, 'kim', ownId, kim)).toBe(newcomer);
  expect(await sites.getSitesIds()).toHaveLength(5);
});

test('each account has its own tables and files, and deleting one leaves the others alone', async () => {
  const drafts = { name: 'drafts', columns: [{ name: 'id', type: 'INTEGER', primaryKey: true }] } as const;
  const marta = await signInMarta();
  const lena = await signInLena();
  sites.createTablesFromSchema([drafts]);
  for (const id of [marta, lena]) {
    await (await sites.getSiteDb(id)).insertRecord('drafts', { id: 1 });
    await device.files.write(`sites/${id}/downloads/report.pdf`, '1234');
  }

  const config = TestBed.inject(CoreConfigProvider);
  await Promise.all([marta, lena].map((id) => config.set(`time#${id}`, 5)));

  await sites.deleteSite(lena);
  expect(await Promise.all([marta, lena].map((id) => config.get(`time#${id}`, 0)))).toEqual([5, 0]);
  expect(heard.slice(-2)).toEqual(['logout', 'site_deleted']);
  expect(sites.getCurrentSite()).toBeUndefined();
  expect(await sites.getSitesIds()).toEqual([marta]);
  await expect(sites.getSite(lena)).rejects.toMatchObject({ kind: 'cancelled' });
  expect(await device.files.size(`sites/${lena}`)).toBe(0);
  const site = await sites.getSite(marta);
  expect(await site.getSpaceUsage()).toBe(4);
  expect(await site.getDb().countRecords('drafts')).toBe(1);

  expect(await signInLena()).toBe(lena);
  expect(await (await sites.getSiteDb()).countRecords('drafts')).toBe(0);
});

test('an account that cannot be closed is not deleted', async () => {
  const id = await signInLena();
  vi.spyOn(device.databases, 'batch').mockRejectedValueOnce(new Error('broken'));
  await expect(sites.deleteSite(id)).rejects.toThrow('broken');
  expect(heard).toEqual(['site_added', 'login']);
  startApp();
  await sites.restoreSession();
  expect(sites.isLoggedIn()).toBe(true);
});

const FOREVER = new Promise<never>(() => {});

test.each([
  ['its tokens were going', () => vi.spyOn(device.databases, 'batch').mockReturnValue(FOREVER)],
  ['its database was going', () => vi.spyOn(device.databases, 'delete').mockReturnValue(FOREVER)],
])('an account that was deleted is gone, also when the app was closed while %s', async (_, cutOff) => {
  const id = await signInLena();
  await sites.getCurrentSite()!.read('core_user_get_profile', {});
  await device.files.write(`sites/${id}/downloads/report.pdf`, '1234');
  TestBed.inject(KeyValueStore).set('browser_sign_in', JSON.stringify({ siteId: id }));
  const cut = cutOff();
  void sites.deleteSite(id);
  await vi.waitFor(() => expect(cut).toHaveBeenCalled());
  cut.mockRestore();

  startApp();
  await sites.restoreSession();
  expect([sites.isLoggedIn(), await sites.hasSites()]).toEqual([false, false]);
  // Who signs in before the rest is gone loses nothing to that.
  const next = await signInLena();
  await device.files.write(`sites/${next}/downloads/report.pdf`, '1234');
  await TestBed.inject(CoreSitesLeftovers).delete();
  expect(heard).toContain('site_deleted');
  expect((await device.files.list('sites')).filter(({ isFile }) => !isFile)).toMatchObject([{ name: next }]);
  expect(await device.databases.query(`site-${id}`, 'select name from sqlite_master')).toEqual([]);
  expect(JSON.stringify(localStorage)).not.toContain(id);
  await TestBed.inject(CoreFarewellProvider).resume();
  const token = sites.getCurrentSite()!.getToken();
  await vi.waitFor(() => expect(server.control('read', { record: 'tokens' })).toMatchObject([{ token }]));
});

test('an account is deleted, also while parts of the app do not come that know of it', async () => {
  const id = await signInLena();
  await device.files.write(`sites/${id}/downloads/report.pdf`, '1234');
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.SITE_DELETED, () => FOREVER);
  await sites.deleteSite(id);
  expect(await device.files.size(`sites/${id}`)).toBe(0);
  expect(await sites.hasSites()).toBe(false);
  expect(await signInLena()).not.toBe(id);
});

test('what a deleted account left too late goes at the next start', async () => {
  await device.files.write('sites/deleted/downloads/late.pdf', '1234');
  const stored = await signInMarta();
  await device.files.write(`sites/${stored}/downloads/report.pdf`, '1234');
  vi.spyOn(TestBed.inject(CoreStoredSites), 'add').mockRejectedValueOnce(new DeviceError('storagefull'));
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const unstored = await signInLena();
  await sites.getCurrentSite()!.read('core_user_get_profile', {});
  await device.files.write(`sites/${unstored}/unsent/work.txt`, '1234');
  startApp();
  await TestBed.inject(CoreSitesLeftovers).delete();
  const left = (await device.files.list('sites')).filter(({ isFile }) => !isFile);
  expect(left.map(({ name }) => name)).toEqual([stored, unstored]);
});

test('a site that asks for it forgets the tokens at log-out, and ends them', async () => {
  const marta = await signInMarta();
  await sites.logout();
  server.control('configure', { name: 'tool_mobile_forcelogout', value: '1' });
  const id = await signInLena();
  await sites.logout();
  // Who only leaves an account stays signed in to its site: unsent work still goes there.
  const token = (await sites.getSite(marta)).getToken();
  await vi.waitFor(() => expect(server.control('read', { record: 'tokens' })).toMatchObject([{ token }]));
  expect(heard.at(-1)).toBe('logout');
  expect((await sites.getSite(id)).getPrivateToken()).toBe('');
  startApp();
  await sites.restoreSession();
  expect(sites.getCurrentSite()).toBeUndefined();
  expect((await sites.getSite(id)).isLoggedOut()).toBe(true);
  expect((await sites.getSite(id)).getToken()).toBe('');

  // A link can lead right into another account.
  await signInLena();
  await sites.loadSite(marta);
  expect((await sites.getSite(id)).isLoggedOut()).toBe(true);
});

test('a deleted account ends its session on the site, also when that answers after the next start only', async () => {
  const id = await signInLena();
  const token = (await sites.getSite(id)).getToken();
  const readLeft = () => TestBed.inject(CoreAppProvider).getDB().getRecords('left_sessions');
  server.reached = false;
  await sites.deleteSite(id);
  const left = await readLeft();
  expect(left).toHaveLength(1);
  expect(JSON.stringify(left)).not.toContain(token);

  startApp();
  server.reached = true;
  // The site ends it, and nobody hears of that.
  server.control('drop', { function: 'core_site_finish_session', when: 'after', times: 1 });
  await TestBed.inject(CoreFarewellProvider).resume();
  await vi.waitFor(async () => expect(await readLeft()).toEqual([]));
  expect(server.control('read', { record: 'tokens' })).toEqual([]);
  const calls = server.control('calls', { function: 'core_site_finish_session' });
  expect(calls).toHaveLength(2);
  expect(heard).toEqual([]);
});

test('a start leaves alone the session of which its user logs out just then', async () => {
  const id = await signInLena();
  const calls = () => server.control('calls', { function: 'core_site_finish_session' });
  let release = () => {};
  const held = new Promise<void>((resolve) => (release = resolve));
  const deletion = vi.spyOn(device.files, 'delete').mockReturnValueOnce(held);
  const leaving = sites.deleteSite(id);
  await vi.waitFor(() => expect(deletion).toHaveBeenCalled());
  await TestBed.inject(CoreFarewellProvider).resume();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(sites.isCurrentSite(id)).toBe(true);
  expect(calls()).toEqual([]);
  release();
  await leaving;
  await vi.waitFor(() => expect(calls()).toHaveLength(1));
});

test('an account that could not be written is shown as such, and can be used', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(device.files, 'write').mockRejectedValueOnce(new Error('full'));
  await signInLena();
  expect(showError).toHaveBeenCalledTimes(1);
  expect(sites.isLoggedIn()).toBe(true);
});

test('nothing is stored when the site is too old or does not give its configuration', async () => {
  server.control('configure', { name: 'version', value: '2016052299' });
  await expect(signInLena()).rejects.toMatchObject({ error: 'core.login.legacyquorvelversion' });
  server.control('reset', {});
  server.control('fail', { function: 'tool_mobile_get_config' });
  await expect(signInLena()).rejects.toMatchObject({ kind: 'refused' });
  expect(sites.getCurrentSite()).toBeUndefined();
  expect(await sites.hasSites()).toBe(false);
});

test('an account whose session has ended lets nobody in without a new sign-in, and keeps what its user wrote', async () => {
  const lena = await signInLena();
  const marta = await signInMarta();
  const { token } = sites.getCurrentSite()!;
  await device.files.write(`sites/${lena}/unsent/work.txt`, '1234');
  const isLoggedOut = async () => (await sites.getSite(lena)).isLoggedOut();
  const endLena = async () => {
    server.control('expire', { userid: (await sites.getSite(lena)).getUserId(), what: 'token' });
    await expect((await sites.getSite(lena)).fetchSiteInfo()).rejects.toMatchObject({ kind: 'session' });
  };
  await endLena();
  await vi.waitFor(async () => expect(await isLoggedOut()).toBe(true));
  expect(sites.getCurrentSite()!.getToken()).toBe(token);

  const ways = [() => sites.logout(), () => sites.loadSite(marta), async () => startApp()];
  for (const leave of ways) {
    await sites.loadSite(await signInLena());
    await endLena();
    // Who has it open can sign in there.
    expect(await isLoggedOut()).toBe(false);
    await leave();
    expect(await isLoggedOut()).toBe(true);
  }
  expect(await signInLena()).toBe(lena);
  expect(await isLoggedOut()).toBe(false);
  expect(await device.files.size(`sites/${lena}/unsent`)).toBe(4);
});

test('an account stays that of its user, whoever the site takes them for', async () => {
  const id = await signInLena();
  const info = await sites.getCurrentSite()!.fetchSiteInfo();
  const answer = { ...info, userid: info.userid + 1, username: 'marta' };
  server.control('answer', { function: 'core_site_get_info', answer });
  await expect(sites.updateSiteInfo(id)).rejects.toMatchObject({ kind: 'session' });
  expect(heard).toContain('session_expired');
  expect(sites.getCurrentSite()!.getInfo()).toMatchObject({ userid: info.userid, username: 'lena' });

  await sites.logout();
  expect((await sites.getSite(id)).isLoggedOut()).toBe(true);
  expect(await signInMarta()).not.toBe(id);
  expect(await signInLena()).toBe(id);
});

test('a session that ends while the site tells of itself stays ended', async () => {
  const id = await signInLena();
  server.control('fail', { function: 'tool_mobile_get_config', kind: 'session' });
  await sites.updateSiteInfo(id);
  expect(await TestBed.inject(CoreStoredSites).getRow(id)).toMatchObject({ token: '', loggedOut: 1 });
});

test('from an account whose session has ended a full device leads to another one', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const marta = await signInMarta();
  const lena = await sites.getSite(await signInLena());
  server.control('expire', { userid: lena.getUserId(), what: 'token' });
  await expect(lena.fetchSiteInfo()).rejects.toMatchObject({ kind: 'session' });
  device.databases.isFull = true;
  await sites.loadSite(marta);
  expect(sites.getCurrentSiteId()).toBe(marta);
  expect(lena.isLoggedOut()).toBe(true);
});

test('an account that the device does not keep is left like any other once its session has ended', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(device.files, 'write').mockRejectedValue(new DeviceError('storagerefused'));
  const lena = await sites.getSite(await signInLena());
  server.control('expire', { userid: lena.getUserId(), what: 'token' });
  await expect(lena.fetchSiteInfo()).rejects.toMatchObject({ kind: 'session' });
  await sites.logout();
  expect(sites.getCurrentSite()).toBeUndefined();
  expect(heard.at(-1)).toBe('logout');
});

test('what the site has to say comes after the first page: new information, or that the session ended', async () => {
  const id = await signInLena();
  startApp();
  server.control('configure', { name: 'sitename', value: 'New name' });
  await sites.restoreSession();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(sites.getCurrentSite()!.getInfo()!.sitename).toBe('New name'));
  await vi.waitFor(async () => expect(await sites.getSites([id])).toMatchObject([{ siteName: 'New name' }]));

  const service = 'additional_plugin';
  server.control('configure', { name: 'service', value: service });
  await sites.loadSite(id);
  await vi.waitFor(() => expect(heard).toContain('session_expired'));

  // The site still takes the old token, and would do so after the log-out.
  const { token } = await sites.getUserToken(server.address, 'lena', 'lena-learns', service);
  await sites.renewToken(id, token);
  await vi.waitFor(() => expect(server.control('read', { record: 'tokens' })).toMatchObject([{ token }]));
});

test('lists accounts by address and name, and finds those to which an address belongs', async () => {
  const store = (id: string, siteUrl: string, fullname: string) =>
    sites.addSite(id, siteUrl, 'token', { username: id, fullname } as SiteInfo);
  await store('zoe', 'http://b.example', ' Zoe');
  await store('ann', 'https://B.example', 'ann');
  await store('bob', 'https://a.example/school', 'Bob');
  expect((await sites.getSortedSites()).map(({ id }) => id)).toEqual(['bob', 'ann', 'zoe']);
  expect(await sites.getSites(['bob'])).toEqual([
    { id: 'bob', siteUrl: 'https://a.example/school', fullName: 'Bob', siteName: '', avatar: '' },
  ]);

  const marta = await signInMarta();
  await store('lena', server.address, 'Lena');
  const find = (url: string, preferCurrent?: boolean, username?: string) =>
    sites.getSiteIdsFromUrl(url, preferCurrent, username);
  expect(await find(`${server.address}/my/`)).toEqual([marta, 'lena']);
  expect(await find(`${server.address}/my/`, true)).toEqual([marta]);
  expect(await find(`${server.address}/my/`, true, 'lena')).toEqual(['lena']);
  expect(await find('https://a.example/school/my/')).toEqual(['bob']);
  expect(await find('https://a.example/')).toEqual([]);
  expect(await find('/my/')).toEqual([marta]);
  expect(await find('mailto:office@a.example')).toEqual([]);
  await sites.logout();
  expect(await find('/my/')).toEqual([]);
});
