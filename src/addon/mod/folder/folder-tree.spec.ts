/*
 * Checks that `listFolder` gives just one level of a tree, folders before files, and nothing for
 * an unknown path.
 */
import { listFolder } from './folder-tree';

/**
 * `filepath` is the path without its last part: `/Maps/b.txt` gives `/Maps/`.
 */
const files = ['/a.txt', '/Maps/b.txt', '/Maps/North/c.txt', '/Maps and more/d.txt', '/Maps/e.txt'].map((path) => ({
  filename: path.split('/').at(-1)!,
  filepath: path.replace(/[^/]*$/, ''),
  fileurl: `https://school.example/pluginfile.php/30012/mod_folder/content/5${path}`,
  filesize: 1,
  timemodified: 1,
  mimetype: 'text/plain',
}));

test.each([
  ['/', ['Maps', 'Maps and more', 'a.txt']],
  ['/Maps/', ['North', 'b.txt', 'e.txt']],
  ['/Maps/North/', ['c.txt']],
  ['/Nowhere/', []],
])('at %s lie its folders, then its files', (path, names) => {
  expect(listFolder(files, path).map(({ name }) => name)).toEqual(names);
});
