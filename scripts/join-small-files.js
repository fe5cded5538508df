// Joins the many small files of a built app for the copy that works without a network: a request for each would keep the
// device busy for long after the first visit. Pages still find every file at its own address.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { TYPES } from './app-server.js';
import { CHANGEABLE, listFiles } from './service-worker.js';

const JOINED = ['.js', '.json', '.png', '.svg'];
/** Bytes. Larger files stay alone: they are few, and the start needs most of them. */
const SMALL = 100_000;
/** Bytes. What breaks off is fetched anew. */
const LARGEST_PART = 1_200_000;

/** Writes the parts, and tells for each what lies where in it. */
export function joinSmallFiles(folder) {
  const files = listFiles(folder)
    .filter((path) => !CHANGEABLE.includes(path))
    .map((path) => ({ path, content: readFileSync(join(folder, path)) }))
    .filter(({ content }) => content.length < SMALL);
  return JOINED.flatMap((extension) =>
    split(files.filter(({ path }) => extname(path) === extension)).map((part) => {
      const content = Buffer.concat(part.map((file) => file.content));
      const digest = createHash('sha256').update(content).digest('hex').slice(0, 8);
      // Servers compress texts, and browsers do not compile them.
      const name = `part-${digest}.txt`;
      writeFileSync(join(folder, name), content);
      let end = 0;
      const places = part.map(({ path, content: { length } }) => [path, [end, (end += length)]]);
      return { path: `/${name}`, type: TYPES[extension], places: Object.fromEntries(places) };
    }),
  );
}

function split(files) {
  const parts = [];
  let size = Infinity;
  for (const file of files) {
    size += file.content.length;
    if (size > LARGEST_PART) {
      parts.push([]);
      size = file.content.length;
    }
    parts.at(-1).push(file);
  }
  return parts;
}
