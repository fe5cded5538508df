// The texts of the app, one file a language: src/assets/lang/CODE.json.
//   node scripts/texts.js check                        finds keys that the code uses and a file lacks
//   node scripts/texts.js set KEY "English" "Español"  adds or changes a text; the languages in the order of LANGUAGES
import { readFileSync, readdirSync, renameSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const LANGUAGES = ['en', 'es'];
const FOLDER = fileURLToPath(new URL('../src/assets/lang/', import.meta.url));
const KEY = /(['"`])(?<key>(?:core|addon|assets)\.[\w.-]*[A-Za-z0-9])\1/g;
const SOURCES = fileURLToPath(new URL('../src/', import.meta.url));

const read = (code) => JSON.parse(readFileSync(`${FOLDER}${code}.json`, 'utf8'));

/** One member a line, in the order of the keys. */
function write(code, texts) {
  const lines = Object.keys(texts)
    .sort()
    .map((key) => `${JSON.stringify(key)}: ${JSON.stringify(texts[key])}`);
  const part = `${FOLDER}${code}.json.${process.pid}`;
  writeFileSync(part, `{\n${lines.join(',\n')}\n}\n`);
  renameSync(part, `${FOLDER}${code}.json`);
}

function set([key, ...texts]) {
  if (!key || texts.length !== LANGUAGES.length) {
    throw new Error(`Give a key and its text in ${LANGUAGES.join(', ')}`);
  }
  LANGUAGES.forEach((code, index) => write(code, { ...read(code), [key]: texts[index] }));
}

/** Every key that stands whole in the code, with the file that uses it. */
function usedKeys() {
  const files = readdirSync(SOURCES, { recursive: true }).filter((file) => /(?<!\.spec)\.(ts|html)$/.test(file));
  return files.flatMap((file) =>
    [...readFileSync(SOURCES + file, 'utf8').matchAll(KEY)].map(({ groups }) => ({ key: groups.key, file })),
  );
}

function check() {
  const used = usedKeys();
  const all = new Set(LANGUAGES.flatMap((code) => Object.keys(read(code))));
  const problems = LANGUAGES.flatMap((code) => {
    const texts = read(code);
    return [
      ...used.filter(({ key }) => !texts[key]).map(({ key, file }) => `${code}.json lacks ${key}, used in src/${file}`),
      ...[...all].filter((key) => !texts[key]).map((key) => `${code}.json lacks ${key}`),
    ];
  });
  problems.forEach((problem) => console.error(problem));
  process.exitCode = problems.length ? 1 : 0;
}

const [command, ...values] = process.argv.slice(2);
if (command === 'set') {
  set(values);
} else {
  check();
}
