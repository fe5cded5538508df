import { addFileKey, isAddressBelow } from './site-address';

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
