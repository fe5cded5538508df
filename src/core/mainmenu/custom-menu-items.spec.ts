/*
 * Checks how the configured text becomes menu items: the first table covers which lines count and
 * which icon they get, the second which label a language picks. Both go through `read`, which
 * joins the lines with a newline and drops address and type, so only icon, label and order are
 * compared.
 */
import { readCustomMenuItems } from './custom-menu-items';

const URL = 'https://site.example/help';

/** Each shown as "icon: label". */
function read(lines: readonly string[], language = 'en', fallback = 'en'): string[] {
  return readCustomMenuItems(lines.join('\n'), language, fallback).map(({ icon, label }) => `${icon}: ${label}`);
}

test.each([
  { what: 'an embedded page', lines: [`Help|${URL}|embedded`], items: ['qr-scanner: Help'] },
  { what: 'a link', lines: [`Help|${URL}|app`], items: ['link: Help'] },
  { what: 'an icon, and what follows it', lines: [` Help | ${URL} | app | | star | x`], items: ['star: Help'] },
  { what: 'lines that lack something', lines: ['', 'Help', `Help|${URL}`, ` |${URL}|app`, `Help||app`], items: [] },
  {
    what: 'other line ends',
    lines: [`A|${URL}|app\r\nB|${URL}|browser\rC|${URL}|embedded`],
    items: ['link: A', 'link: B', 'qr-scanner: C'],
  },
  { what: 'the same label twice', lines: [`Old|${URL}|app|en`, `New|${URL}|app|EN|star`], items: ['star: New'] },
])('$what', ({ lines, items }) => {
  expect(read(lines)).toEqual(items);
});

const BOTH = [`Help|${URL}|app|en`, `Ayuda|${URL}|app|ES`];
/**
 * `fr_only` keeps Aide for French users. The second line names no language, so it is filed under
 * `none` and serves everybody else.
 */
const FRENCH_ONLY = [`Aide|${URL}|app|fr_only`, `Help|${URL}|app`];
/**
 * Neither `es` nor the fallback `en` has a label here, so the first one without `_only` is taken:
 * Hilfe.
 */
const FAR_AWAY = [`Hilfe|${URL}|app|de`, `Aide|${URL}|app|fr`];

test.each([
  { lines: BOTH, language: 'es', label: 'Ayuda' },
  { lines: BOTH, language: 'fr', label: 'Help' },
  { lines: FRENCH_ONLY, language: 'fr', label: 'Aide' },
  { lines: FRENCH_ONLY, language: 'es', label: 'Help' },
  { lines: FAR_AWAY, language: 'es', label: 'Hilfe' },
  { lines: FRENCH_ONLY.slice(0, 1), language: 'es', label: undefined },
])('a user of $language sees $label', ({ lines, language, label }) => {
  expect(read(lines, language)).toEqual(label ? [`link: ${label}`] : []);
});
