/*
 * Tests how the app finds a site and gets a token there, through `CoreSitesProvider` and against a
 * test site. `startApp` opens that site, starts the app with a build configuration that names its
 * address, and then takes the provider from the injector. The tests shape the site's answers with
 * `server.control` and look at what is returned or thrown. The app's own texts come out as their
 * language keys here, so the expected errors are often such keys.
 */
import { TestBed } from '@angular/core/testing';
import { MemoryDevice } from '@testing/memory-device';
import { type TestSite, openTestSite } from '@testing/test-site';
import { CoreSitesProvider } from './sites.service';

const ADDRESS = 'https://school.example';

let server: TestSite;
let sites: CoreSitesProvider;

function startApp(address = ADDRESS): void {
  server = openTestSite({ address });
  // `wsservice` serves for sites that name no service themselves, and the address under `sites`
  // decides between http and https.
  const configuration = { wsservice: 'mobile_app', sites: [{ url: address, name: 'School' }], demo_sites: {} };
  new MemoryDevice().startApp([], { configuration });
  sites = TestBed.inject(CoreSitesProvider);
}

beforeEach(() => startApp());

test('a usable site gives its address, login type, service and configuration', async () => {
  server.control('configure', { name: 'service', value: 'additional_plugin' });
  server.control('configure', { name: 'warning', value: 'core.login.localmobileunexpectedresponse' });
  const result = await sites.checkSite('school.example/');
  expect(result).toMatchObject({ siteUrl: ADDRESS, code: 1, service: 'additional_plugin', config: { country: 'GB' } });
  expect(result.warning).toBe('core.login.localmobileunexpectedresponse');
  // The check has stored the service for the https address, and the same host with http finds it
  // too. A host that was not checked gets the `wsservice` of the build.
  expect(sites.determineService('http://school.example')).toBe('additional_plugin');
  expect(sites.determineService('https://other.example')).toBe('mobile_app');
});

test('a site that refuses says why', async () => {
  await expect(sites.checkSite('ftp://school.example')).rejects.toMatchObject({
    error: 'core.login.invalidsite',
  });

  server.control('configure', { name: 'enablemobilewebservice', value: false });
  await expect(sites.checkSite(ADDRESS)).rejects.toMatchObject({ error: 'core.login.mobileservicesnotenabled' });
  // With both switches off the request for a token is refused already, so the check ends before
  // the configuration is read, and that request is the last call.
  server.control('configure', { name: 'enablewebservices', value: false });
  await expect(sites.checkSite(ADDRESS)).rejects.toMatchObject({ errorcode: 'enablewsdescription' });
  expect(server.control('calls', {}).at(-1)).toMatchObject({ address: '/login/token.php' });

  server.control('reset', {});
  server.control('maintenance', { on: true, message: 'Back at noon.' });
  await expect(sites.checkSite(ADDRESS)).rejects.toMatchObject({ error: 'core.sitemaintenanceBack at noon.' });
  server.control('reset', {});
  // `available: 1` is what makes this failure end the check. Without it the check goes on with no
  // configuration, as in the next test.
  server.control('fail', { function: 'core_site_get_public_config', available: 1, error: 'Closed for good.' });
  await expect(sites.checkSite(ADDRESS)).rejects.toMatchObject({ error: 'Closed for good.' });
});

test('a site without a readable configuration can be used all the same', async () => {
  server.control('fail', { function: 'core_site_get_public_config' });
  expect(await sites.checkSite(ADDRESS)).toMatchObject({ siteUrl: ADDRESS, config: undefined });
});

test('finds the "www." variant that the site wants, for the check and for the token', async () => {
  expect(await sites.checkSite('www.school.example')).toMatchObject({ siteUrl: ADDRESS });
  expect(await sites.getUserToken('https://www.school.example', 'lena', 'lena-learns')).toMatchObject({
    siteUrl: ADDRESS,
    token: expect.stringMatching(/./),
    privateToken: expect.stringMatching(/./),
  });
});

test.each([
  ['the scheme of the build, not another one', ADDRESS, ['https://school.example', 'https://www.school.example']],
  ['http when the build says so', 'http://school.example', ['http://school.example', 'http://www.school.example']],
  ['no "www." below localhost', 'http://site.localhost:8200', ['http://site.localhost:8200']],
  ['no "www." before an IP address', 'http://10.0.0.7', ['http://10.0.0.7']],
])('asks with %s', async (_, address, expected) => {
  // `beforeEach` has started the app for `ADDRESS`, so it is started anew with a build that names
  // the address of this row.
  startApp(address);
  server.reached = false;
  const send = vi.spyOn(globalThis, 'fetch');
  await expect(sites.checkSite(address)).rejects.toMatchObject({ kind: 'unreachable' });
  // The whole list is compared, so one more call, say with the other scheme, fails the test too.
  expect(send.mock.calls.map(([url]) => url)).toEqual(expected.map((url) => `${url}/login/token.php`));
});

test('wrong names and passwords get the text of the site', async () => {
  // The space tells a sentence of the site from a language key, which has none.
  await expect(sites.getUserToken(ADDRESS, 'lena', 'wrong')).rejects.toMatchObject({
    kind: 'refused',
    error: expect.stringContaining(' '),
    errorcode: 'invalidlogin',
  });
  server.control('answer', { address: '/login/token.php', answer: {} });
  await expect(sites.getUserToken(ADDRESS, 'lena', 'x')).rejects.toMatchObject({ error: 'core.login.invalidaccount' });
});
