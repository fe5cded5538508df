import { cleanFileName, makeNamesUnique } from './file-names';

test.each([
  ['report.pdf', 'report.pdf'],
  ['C:\\Users\\Lena\\report.pdf', 'report.pdf'],
  ['../../secrets/report.pdf', 'report.pdf'],
  ['What is 1:2? "x".txt', 'What is 1_2_ _x_.txt'],
  ['ends with dots. . .', 'ends with dots'],
  ['gpj.\u202egnp.exe', 'gpj._gnp.exe'],
  ['notes.~part', 'notes.~par_'],
  ['..', 'file'],
  ['folder/', 'file'],
  ['', 'file'],
  ['нетбук \u{1f469}\u200d\u{1f3eb}.png', 'нетбук \u{1f469}\u200d\u{1f3eb}.png'],
])('stores "%s" as "%s"', (name, stored) => {
  expect(cleanFileName(name)).toBe(stored);
});

test('cuts a long name between two letters and keeps its extension', () => {
  const name = cleanFileName(`${'ñ'.repeat(300)}.docx`);
  expect(name).toMatch(/^ñ+\.docx$/);
  expect(new TextEncoder().encode(name).length).toBeLessThanOrEqual(200);
});

test('is done with a name that fills a whole post before anybody waits', () => {
  const start = performance.now();
  const letters = 'a'.repeat(200_000);
  const name = cleanFileName(`${letters}.png`);
  expect(name).toMatch(/^a{196}\.png$/);
  expect(cleanFileName(`b${' .'.repeat(100_000)}b`)).toMatch(/^b/);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('gives files of one name names of their own', () => {
  expect(makeNamesUnique(['a.pdf', 'A.pdf', 'a(1).pdf', 'b'], ['b'])).toEqual([
    'a.pdf',
    'A(1).pdf',
    'a(1)(1).pdf',
    'b(1)',
  ]);
});
