import { CoreUrlUtilsProvider } from './url-utils.service';

const urlUtils = new CoreUrlUtilsProvider();

test.each([
  [' school.example/ ', 'https://school.example'],
  ['localhost:8200', 'https://localhost:8200'],
  ['HTTP://school.example/a//', 'HTTP://school.example/a'],
])('the typed address "%s" is tidied', (typed, address) => {
  expect(urlUtils.formatURL(typed)).toBe(address);
});

test.each([
  ['https://a.org/x', true, true, 'https'],
  ['https://', false, true, 'https'],
  ['https://a b', false, true, 'https'],
  ['mailto:a@b.org', false, true, 'mailto'],
  ['//a.org/x', false, true, undefined],
  ['/course/view.php?to=http://a.org', false, false, undefined],
  ['', false, false, undefined],
])('the kind of "%s"', (url, isHttp, isAbsolute, scheme) => {
  expect([urlUtils.isHttpURL(url), urlUtils.isAbsoluteURL(url)]).toEqual([isHttp, isAbsolute]);
  expect(urlUtils.getUrlScheme(url)).toBe(scheme);
});

test('"www." is added or taken away', () => {
  expect(urlUtils.addOrRemoveWWW('https://a.org/www.')).toBe('https://www.a.org/www.');
  expect(urlUtils.addOrRemoveWWW('http://www.a.org')).toBe('http://a.org');
});

test.each([
  ['https://a.org/school/pluginfile.php/12/course/1/a.pdf?forcedownload=1', true, true],
  ['https://a.org/theme/image.php/1/user', false, true],
  ['https://a.org/course/view.php?back=/pluginfile.php/1', false, false],
])('whether "%s" is a file', (url, isPluginFile, isDownloadable) => {
  expect([urlUtils.isPluginFileUrl(url), urlUtils.isDownloadableUrl(url)]).toEqual([isPluginFile, isDownloadable]);
});
