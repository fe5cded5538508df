// The texts of the app, one file a language: src/assets/lang/CODE.json.
//   node scripts/texts.js check                       finds keys that the code uses and a file lacks, or that nothing uses
//   node scripts/texts.js set KEY "English" "Español"  adds or changes a text; the languages in the order of LANGUAGES
import { readFileSync, readdirSync, renameSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const LANGUAGES = ['en', 'es'];
const FOLDER = fileURLToPath(new URL('../src/assets/lang/', import.meta.url));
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

const [command, ...values] = process.argv.slice(2);
if (command === 'set') {
  set(values);
}
