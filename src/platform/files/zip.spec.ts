import { zipSync } from 'fflate';
import { readEntries } from './zip';

test.each([
  ['Windows', 'Gr\x94\xe1e \xb7.html'],
  ['programs that say nothing of their UTF-8', 'Gr\xc3\xb6\xc3\x9fe \xc3\x80.html'],
])('files keep the accented names that %s write', async (_, name) => {
  const stand = 'x'.repeat(name.length);
  const archive = String.fromCharCode(...zipSync({ [stand]: new Uint8Array(1) })).replaceAll(stand, name);
  const entries = await readEntries(new Blob([Uint8Array.from(archive, (letter) => letter.charCodeAt(0))]));
  expect(entries.map(({ names }) => names)).toEqual([['Größe À.html']]);
});
