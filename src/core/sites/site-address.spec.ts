import { toKeylessAddress } from '@platform/files/keyless-address';
import { addFileKey, isAddressBelow, removeFileKeys } from './site-address';

test.each([
  ['https://a.org', 'https://a.org', true],
  ['https://a.org/course/view.php?id=2', 'https://a.org/', true],
  ['https://A.org/school/my/#top', 'https://a.org/school', true],
  ['https://a.org.evil.net/', 'https://a.org', false],
  ['https://a.org@evil.net/', 'https://a.org', false],
  ['https://a.org/school2', 'https://a.org/school', false],
  ['https://a.org/school/../other', 'https://a.org/school', false],
  ['http://a.org/', 'https://a.org', false],
  ['https://a.org:444/', 'https://a.org', false],
  ['course/view.php', 'https://a.org', false],
])('whether %s lies below %s: %s', (address, site, expected) => {
  expect(isAddressBelow(address, site)).toBe(expected);
});

test('only file addresses of the site get its key', () => {
  const add = (address: string) => addFileKey(address, 'https://a.org', 'k1');
  expect(add('https://a.org/pluginfile.php/5/page/a%20b.pdf?rev=2')).toBe(
    'https://a.org/pluginfile.php/5/page/a%20b.pdf?rev=2&key=k1',
  );
  const others = ['https://a.org/course/pluginfile.php', 'https://a.org.evil.net/pluginfile.php/5/a.pdf', 'a.pdf'];
  expect(others.map(add)).toEqual(others);
});

const KEYLESS = toKeylessAddress('5f-1', crypto.randomUUID(), 'https://a.org/school/pluginfile.php/5/a%20b.png?rev=2');

test.each([
  [`<img src="${KEYLESS}">`, '<img src="https://a.org/school/pluginfile.php/5/a%20b.png?rev=2">'],
  ['Look: https://a.org/pluginfile.php/5/a.pdf?key=k1.', 'Look: https://a.org/pluginfile.php/5/a.pdf'],
  ['<img src="/pluginfile.php/5/a.png?rev=2&amp;key=k1&amp;x=3">', '<img src="/pluginfile.php/5/a.png?rev=2&amp;x=3">'],
  ['a.org/pluginfile.php/5/a?key=k1&token=t1&rev=2#page=3', 'a.org/pluginfile.php/5/a?rev=2#page=3'],
  [
    '<p style="background: url(&quot;/pluginfile.php/5/a?key=k1&quot;)">',
    '<p style="background: url(&quot;/pluginfile.php/5/a&quot;)">',
  ],
  [
    'srcset="/pluginfile.php/a?key=k1 1x, /pluginfile.php/b?token=t1 2x"',
    'srcset="/pluginfile.php/a 1x, /pluginfile.php/b 2x"',
  ],
  [
    'https://a.org/view.php?key=5 and /pluginfile.php/5/a?monkey=1',
    'https://a.org/view.php?key=5 and /pluginfile.php/5/a?monkey=1',
  ],
])('of a text for others, %s leaves as %s', (text, left) => {
  expect(removeFileKeys(text)).toBe(left);
  expect(JSON.parse(removeFileKeys(JSON.stringify([text])))).toEqual([left]);
});
