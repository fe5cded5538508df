import { TestBed } from '@angular/core/testing';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { toLocalAddress } from '@platform/files/local-address';
import { Network } from '@platform/network';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { CorePackageFiles } from './package-files.service';
import { findPackagePage } from './package-page';

const SITE = 'https://school.example/pluginfile.php/1/mod_resource/content/2';
const online = vi.fn();
const ask = vi.fn();
let files: CorePackageFiles;

beforeEach(async () => {
  online.mockReturnValue(true);
  ask.mockReset().mockImplementation(async () => new Response('From the site'));
  vi.stubGlobal('fetch', ask);
  const device = new MemoryDevice();
  device.startApp([], { providers: [{ provide: Network, useValue: { online } }] });
  await device.files.write('secret.txt', 'Secret');
  await device.files.write('package/a b/ü.txt', 'From here');
  await storeAccount('lena');
  await TestBed.inject(CoreSitesProvider).loadSite('lena');
  ask.mockClear();
  files = TestBed.inject(CorePackageFiles);
});
afterEach(() => vi.unstubAllGlobals());

const read = async (path: string, siteFolder?: string) =>
  (await files.find({ folder: toLocalAddress('package'), siteFolder }, path))?.text();

test('a file comes from the device, else from the site while there is a network', async () => {
  expect(await read('a%20b/%C3%BC.txt', SITE)).toBe('From here');
  expect(ask).not.toHaveBeenCalled();
  expect(await read('a%20b/new.txt', SITE)).toBe('From the site');
  expect(ask).toHaveBeenCalledWith(`${SITE}/a%20b/new.txt`, expect.objectContaining({ credentials: 'omit' }));
  expect(await read('a%20b/new.txt')).toBeUndefined();
  ask.mockResolvedValue(new Response('Not found', { status: 404 }));
  expect(await read('missing.txt', SITE)).toBeUndefined();
  ask.mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await read('missing.txt', SITE)).toBeUndefined();
  online.mockReturnValue(false);
  ask.mockClear();
  expect(await read('a%20b/new.txt', SITE)).toBeUndefined();
  expect(ask).not.toHaveBeenCalled();
});

test.each([
  ['../secret.txt', SITE],
  ['..%2fsecret.txt', SITE],
  ['a%20b/..%5c..%5csecret.txt', SITE],
  ['a//b', SITE],
  ['%E0%A4%A', SITE],
  ['new.txt', 'https://evil.example/pluginfile.php'],
])('nothing is read or asked for at "%s" below %s', async (path, siteFolder) => {
  expect(await read(path, siteFolder)).toBeUndefined();
  expect(ask).not.toHaveBeenCalled();
});

test('an address leads to a page of the package, or to a file that stands alone, here or on the site', () => {
  const folder = toLocalAddress('package');
  const files = { folder, siteFolder: SITE };
  expect(findPackagePage(`${folder}/a/b.html?x=/1#y`, files)).toEqual({ ...files, page: 'a/b.html?x=/1#y' });
  expect(findPackagePage(`${SITE}/b.html`, files)).toEqual({ ...files, page: 'b.html' });
  expect(findPackagePage(`${folder}/b.html?x=/1`)).toEqual({ folder, page: 'b.html?x=/1', isAlone: true });
  expect(findPackagePage('https://a.example/b.html', files)).toBeUndefined();
  const site = TestBed.inject(CoreSitesProvider).getCurrentSite();
  expect(findPackagePage(`${SITE}/b.html`, {}, site)).toEqual({ siteFolder: SITE, page: 'b.html', isAlone: true });
  expect(findPackagePage('https://school.example/policy.html', {}, site)).toBeUndefined();
});
