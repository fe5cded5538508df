/*
 * Checks that one server keeps sites apart by host name. A setting is changed on one site and then
 * read back there and on two others, all from the same `sites`, since a new one would start with
 * nothing renamed.
 */
import { createSites } from './sites';

test('host names are sites of their own, which a parameter names, too', async () => {
  const sites = createSites('http://site.localhost:8200', 'http://app.localhost:8100');
  const post = async (address: string, body: object) => {
    const headers = { 'content-type': 'application/json', origin: 'http://a1.app.localhost:8100' };
    return sites.answer(new Request(address, { method: 'POST', headers, body: JSON.stringify(body) }));
  };
  const rename = { control: 'configure', name: 'sitename', value: 'Renamed' };
  expect((await post('http://127.0.0.1:8200/control?site=a1', rename)).status).toBe(200);

  const ask = (host: string) => post(`http://${host}:8200/service/open`, { function: 'core_site_get_public_config' });
  const renamed = await ask('a1.site.localhost');
  expect(renamed.headers.get('access-control-allow-origin')).toBe('http://a1.app.localhost:8100');
  expect(await renamed.json()).toMatchObject({
    sitename: 'Renamed',
    launchurl: 'http://a1.site.localhost:8200/login/launch',
  });
  // The first host has no name in front and is the site called ''; the second is made by this very
  // request.
  for (const host of ['site.localhost', 'a2.site.localhost']) {
    expect(await (await ask(host)).json()).toMatchObject({ sitename: 'Linden Hill School' });
  }
});
