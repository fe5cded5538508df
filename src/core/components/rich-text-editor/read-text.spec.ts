/*
 * Checks that HTML survives being read into a document and written back. Each text takes two
 * paths: written straight after reading, where it must return character for character, and rebuilt
 * through JSON first, where its markup may be put in order. The texts come from the seeded records
 * of a site and from a table of hard cases. Seeded texts are compared loosely on the second path,
 * those of the table exactly on both.
 */
import { seedRecords } from '@site/seed';
import { parseHtml } from '@core/services/parse-html';
import { readText } from './read-text';
import { SCHEMA } from './text-schema';
import { writeText } from './write-text';

const FORMULA = '<math><mi>x</mi></math>';

/** Texts that other programs and older pages have left on sites, and what becomes of them when all of it was touched. */
const TEXTS: readonly [what: string, html: string, anew?: string][] = [
  [
    'widths of columns',
    '<table><caption>Frogs</caption><colgroup span="2" style="width: 20%"></colgroup><colgroup><col width="80"></colgroup><tbody><tr><td>A</td><td>B</td><td>C</td></tr></tbody></table>',
  ],
  ['a figure', '<figure class="left"><img src="a.png" alt=""><figcaption>A <b>frog</b></figcaption></figure>'],
  ['a line across the text', '<p>One</p>\n<hr class="thin">\n<p>Two</p>'],
  ['formats beside each other', '<p><kbd>Ctrl</kbd><kbd>C</kbd> copies, <q>a</q><q>b</q></p>'],
  ['formats within each other', '<p><small><small>x<sup>2<sup>2</sup></sup></small></small></p>'],
  ['a link in other formats', `<p><b id="a">See <a href="/b">the <i>pond</i></a> and ${FORMULA}</b></p>`],
  ['what nobody sees', '<!-- One --><p>A<!-- Two -->B</p><script>run()</script>\n<p>C</p><style>p {}</style>'],
  ['blanks that show', '<p>A <b>&nbsp;B</b>&nbsp; C</p><pre>\n\n  x\n   y</pre>'],
  ['blanks that do not', '<p> A \n <b> B </b> <br> C </p>', '<p>A <b>B</b><br>C</p>'],
  ['items without a list, and lists without items', '<div><li>A</li></div><ul><ul><li>B</li></ul></ul><ol></ol>'],
  ['lines in other elements', '<a href="/a"><h2>Frogs</h2><p>Read on</p></a><b><p>Loud</p></b>Loose <i>words</i>'],
  ['tags that are missing', '<ul><li>A<li>B &amp C</ul>', '<ul><li>A</li><li>B &amp; C</li></ul>'],
  ['letters in tags', `<p title='"&lt;"' data-a=">">A &lt; B</p>`, '<p title="&quot;<&quot;" data-a=">">A &lt; B</p>'],
  ['another script', '<p dir="rtl">שלום</p><p>שלום</p>', '<p dir="rtl">שלום</p><p dir="rtl">שלום</p>'],
];

/** As if all of it was touched. */
function writeAnew(html: string): string {
  const doc = readText(html);
  // Throws if the tree breaks the schema, which nodeFromJSON alone would let pass.
  doc.check();
  // Nodes made from JSON are new objects, so nothing tied to the ones that were read can help
  // writeText.
  return writeText(SCHEMA.nodeFromJSON(doc.toJSON()));
}

function listHtml(value: unknown): string[] {
  if (typeof value === 'string') {
    return /<[a-z]/i.test(value) ? [value] : [];
  }
  // Binary data would otherwise be walked byte by byte. Null and numbers give an empty list.
  return value && typeof value === 'object' && !ArrayBuffer.isView(value) ? Object.values(value).flatMap(listHtml) : [];
}

/** Without what makes no difference: how a text writes its tags, lines of its code, a break that ends a line. */
function tidy(html: string): string {
  return parseHtml(html)
    .innerHTML.replace(/[\t\n\r ]+/g, ' ')
    .replace(/ ?(<br>)?(?=<\/(div|p)>)/g, '');
}

test('each text of a site returns as it was, and says the same when all of it was touched', () => {
  const texts = listHtml(seedRecords('https://school.example', 1_800_000_000));
  // One of each markup.
  const byMarkup = new Map(texts.map((text) => [text.replace(/(?<=>|^)[^<>&\n]+/g, ''), text]));
  // Texts that differ only in words share a key: <p>One</p> and <p>Two</p> both become <p></p>,
  // and the later one stays. Without this floor, the loop could pass on no texts.
  expect(byMarkup.size).toBeGreaterThan(40);
  for (const text of byMarkup.values()) {
    expect(writeText(readText(text))).toBe(text);
    expect(tidy(writeAnew(text))).toBe(tidy(text));
  }
});

// A row without a third entry must come back unchanged on both paths.
test.each(TEXTS)('keeps %s', (_, html, anew = html) => {
  expect([writeText(readText(html)), writeAnew(html)]).toEqual([html, anew]);
});
