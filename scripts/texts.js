// The texts of the app, one file a language: src/assets/lang/CODE.json.
//   node scripts/texts.js check          finds what the languages lack, or have otherwise than the English one
//   node scripts/texts.js terms CODE     what a language calls the things of the app: new texts call them so, too
//   node scripts/texts.js set KEY FILE   adds or changes a text. FILE, or the standard input for "-", is a JSON object of
//                                        language codes and texts. A new text needs all languages.
import { readFileSync, readdirSync, renameSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';

const FOLDER = fileURLToPath(new URL('../src/assets/lang/', import.meta.url));
const SOURCES = fileURLToPath(new URL('../src/', import.meta.url));
const LANGUAGES = readdirSync(FOLDER).map((file) => basename(file, '.json'));
const ENGLISH = 'en';
/** They hold the English texts, some of them in Myanmar script. */
const MOSTLY_ENGLISH = ['un', 'zg'];
const KEY = /(['"`])(?<key>(?:core|addon|assets)\.[\w.-]*[A-Za-z0-9])\1/g;
const PLACEHOLDER = /\{\{[^}]*\}\}/g;
const TAG = /<[^>]*>/g;
/** Patterns of dates and signs of units are alike in many languages. */
const PATTERN = /^core\.(df|sizeunits$)/;
/** English texts, each with the languages that say the same. */
const SAME = JSON.parse(readFileSync(new URL('same-as-english.json', import.meta.url), 'utf8'));
/** The keys whose texts name the things of the app. */
const TERMS = [
  'core.course',
  'core.course.sections',
  'addon.calendar.activity',
  'core.mod_assign',
  'addon.mod_assign.submission',
  'addon.mod_assign.submitassignment',
  'core.mod_quiz',
  'addon.mod_lesson.question',
  'addon.mod_quiz.attemptnumber',
  'core.grades.grade',
  'addon.mod_quiz.marks',
  'core.grades.feedback',
  'core.mod_choice',
  'core.mod_data',
  'core.mod_feedback',
  'core.mod_forum',
  'addon.mod_forum.discussion',
  'addon.mod_forum.reply',
  'core.mod_glossary',
  'core.mod_lesson',
  'core.mod_survey',
  'core.mod_workshop',
  'addon.mod_workshop.assessmentform',
  'addon.competency.competencies',
  'addon.competency.learningplans',
  'addon.badges.badges',
  'addon.notes.notes',
  'core.user.teacher',
  'core.user.student',
  'core.user.participants',
  'core.site',
  'core.settings.sites',
  'core.login.login',
  'core.download',
  'core.settings.synchronization',
  'core.offline',
  'addon.mod_assign.submissionstatus_draft',
  'core.courses.timeline',
];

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

function set([key, file]) {
  const given = JSON.parse(readFileSync(file === '-' ? 0 : file, 'utf8'));
  MOSTLY_ENGLISH.forEach((code) => (given[code] ??= read(code)[key] ?? given[ENGLISH]));
  const missing = LANGUAGES.filter((code) => !given[code] && !read(code)[key]);
  if (missing.length) {
    throw new Error(`${key} needs a text in ${missing.join(', ')}`);
  }
  Object.entries(given).forEach(([code, text]) => write(code, { ...read(code), [key]: text }));
}

/** Every key that stands whole in the code, with the file that uses it. */
function usedKeys() {
  const files = readdirSync(SOURCES, { recursive: true }).filter((file) => /(?<!\.spec)\.(ts|html)$/.test(file));
  return files.flatMap((file) =>
    [...readFileSync(SOURCES + file, 'utf8').matchAll(KEY)].map(({ groups }) => ({ key: groups.key, file })),
  );
}

/** What is wrong with the texts of a language beside the English ones. */
function compare(code, english) {
  const texts = read(code);
  const keys = Object.keys(english);
  if (Object.keys(texts).join() !== keys.join()) {
    const missing = keys.filter((key) => !(key in texts));
    const unknown = Object.keys(texts).filter((key) => !(key in english));
    return [`other keys than in English, or in another order: lacks ${missing}, has ${unknown}`];
  }
  return keys.flatMap((key) => {
    const [text, original] = [texts[key], english[key]];
    return [
      list(text, PLACEHOLDER).sort().join() !== list(original, PLACEHOLDER).sort().join() && 'other placeholders',
      list(text, TAG).join() !== list(original, TAG).join() && 'other tags',
      text === original && isWord(key, text) && !saysTheSame(code, text) && 'the English text',
    ]
      .filter(Boolean)
      .map((problem) => `${key} has ${problem}: ${text}`);
  });
}

function list(text, pattern) {
  return text.match(pattern) ?? [];
}

function isWord(key, text) {
  return !PATTERN.test(key) && /\p{L}/u.test(text.replace(PLACEHOLDER, ''));
}

function saysTheSame(code, text) {
  return MOSTLY_ENGLISH.includes(code) || SAME[text] === 'all' || SAME[text]?.split(' ').includes(code);
}

function check() {
  const english = read(ENGLISH);
  const unknown = usedKeys().filter(({ key }) => !english[key]);
  const problems = LANGUAGES.filter((code) => code !== ENGLISH).flatMap((code) =>
    compare(code, english).map((problem) => `${code}.json: ${problem}`),
  );
  problems.push(...unknown.map(({ key, file }) => `en.json lacks ${key}, used in src/${file}`));
  problems.forEach((problem) => console.error(problem));
  process.exitCode = problems.length ? 1 : 0;
}

function showTerms([code]) {
  const [english, texts] = [read(ENGLISH), read(code)];
  TERMS.forEach((key) => console.log(`${english[key].padEnd(20)} ${texts[key].padEnd(24)} ${key}`));
}

const [command, ...values] = process.argv.slice(2);
({ check, set, terms: showTerms })[command](values);
