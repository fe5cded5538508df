/*
 * Types, deletes, pastes and formats in the text editor of the gallery page, in each browser
 * engine that is installed, to find words that get lost, doubled or moved. For each engine, one
 * test runs the table of key presses and the other runs selections, undo, formulas and the table
 * of buttons. Each case loads the editor with its own markup, sets a caret or selection, acts, and
 * then compares either the bare words or the resulting markup.
 */
import { hasEngine } from '../scripts/install.js';
import { ENGINES } from './engines/launch';
import { test } from './engines/test';
import { BACKSPACE, DELETE, DOWN, END, ENTER, RIGHT } from './engines/user';

const INNER_LIST = '<ul><li>One<ul><li>In</li></ul></li><li>Two</li></ul>';
const DEFINITION = '<dl><dt>One</dt><dd>Two <i>three</i> four</dd></dl>';
const TABLE_WITH_CAPTION = '<h1>One</h1><table><caption>Two</caption><tbody><tr><td>Three</td></tr></tbody></table>';
const PARAGRAPH_IN_ITEM = '<ul><li><p>One</p><ul><li>In</li></ul></li></ul>';

/** Where one of the browsers itself loses or moves words. */
const WRITTEN: readonly [text: string, caret: string, keys: string, words: string, button?: string][] = [
  ['<p>One</p>\n<p>Two</p>\n<h1>Three</h1>\n<p>Four</p>', 'h1', `${BACKSPACE}XY`, 'OneTwoXYThreeFour'],
  ['<div>One<br>Two<h3>Three</h3>Four</div>', 'h3', `${BACKSPACE}XY`, 'OneTwoXYThreeFour'],
  [INNER_LIST, 'li + li', `${BACKSPACE}XY`, 'OneInXYTwo'],
  [DEFINITION, 'dd', `${BACKSPACE}XY`, 'OneXYTwo three four'],
  ['<details><summary>One</summary><p>Two</p></details><h1>Three</h1>', 'h1', `${BACKSPACE}XY`, 'OneTwoXYThree'],
  ['<details><summary>One</summary>Two</details>', 'div div', `${END}${DELETE}XY`, 'OneXYTwo'],
  [TABLE_WITH_CAPTION, 'h1', `${END}${DELETE}`, 'OneTwoThree'],
  ['<p>A</p><ul><li>One</li></ul>', 'li', `${END}${ENTER}${DELETE}XY`, 'AOneXY'],
  [PARAGRAPH_IN_ITEM, 'p', `${RIGHT}${ENTER}XY`, 'OXYneIn'],
  ['<p>One</p><p><iframe src="https://films.example/1"></iframe></p>', 'p', `${END}${RIGHT}XY`, 'OneXY'],
  ['<p>One</p><table><tbody><tr><td>Two</td></tr></tbody></table>', 'td', `${END}${DOWN}XY`, 'OneTwoXY'],
  ['<p>five <b>big</b> boats</p>', 'b', 'XY', 'five bigXY boats', 'Italic'],
  ['<p>five <a href="#">big</a> boats</p>', 'a', 'XY', 'five bigXY boats', 'Bold'],
];

/** Browsers themselves double the words behind such a break, or write into the line that was there. */
const CHANGED: readonly [text: string, caret: string, button: string, value: string][] = [
  [
    '<div><p>One <b>two<br>three</b></p></div>',
    'p',
    'Heading 1',
    '<div><h1>One <b>two</b></h1><p><b>three</b></p></div>',
  ],
  [
    '<ul><li>One <i>two<br>three</i></li></ul>',
    'li',
    'Heading 2',
    '<h2>One <i>two</i></h2><ul><li><i>three</i></li></ul>',
  ],
  [
    '<blockquote>One <i>two<br>three</i><p>Four</p></blockquote>',
    'i',
    'Numbered list',
    '<blockquote><ol><li>One <i>two</i></li></ol><i>three</i><p>Four</p></blockquote>',
  ],
  [
    '<table><tbody><tr><td>One <math><mi>x</mi></math><br>two<hr></td></tr></tbody></table>',
    'td',
    'Heading 1',
    '<table><tbody><tr><td><h1>One <math><mi>x</mi></math></h1>two<hr></td></tr></tbody></table>',
  ],
  [
    '<ol start="3"><li>One<ul><li>In</li><li>Next</li></ul></li></ol>',
    'li li',
    'Bullet list',
    '<ol start="3"><li>One</li></ol><p>In</p><ol><li>Next</li></ol>',
  ],
  ['<h1>One</h1><ul><li>Two</li></ul>', 'h1', 'Bullet list', '<ul><li>One</li><li>Two</li></ul>'],
  ['<p>One</p>two <math><mi>x</mi></math><hr>', 'p', 'Heading 1', '<h1>One</h1>two <math><mi>x</mi></math><hr>'],
];

/**
 * Put in front of a case's selector, so that "p" or "h1" is looked for inside the editor and not
 * elsewhere on the gallery page.
 */
const FIELD = '[contenteditable="true"]';

for (const [name, launch] of Object.entries(ENGINES)) {
  test(`words stay where they were written in ${name}`, async ({ start, baseURL }) => {
    // Comes before `start`, since an engine that isn't installed can't be launched; the test then
    // counts as skipped, not failed.
    test.skip(!hasEngine(name), `${name} is not installed`);
    const user = await start(launch);
    // In the first row the caret is at the start of "Three". Backspace joins the heading to "Two",
    // and XY lands at the seam: "OneTwoXYThreeFour".
    for (const [text, caret, keys, words, button] of WRITTEN) {
      // `URLSearchParams` encodes the markup. Put in raw, the `#` of the row with a link would end
      // the query there.
      await user.open(`${baseURL}/gallery/editor?${new URLSearchParams({ text })}`);
      await user.see('Text editor');
      // `true` puts the caret at the end of the element, `false` at its start. Rows with a button
      // need the end, because XY is to follow "big"; the others reach an end with the End key.
      await user.placeCaret(`${FIELD} ${caret}`, !!button);
      if (button) {
        await user.tap(button);
      }
      await user.type(keys);
      // Only the words count here, run together across blocks, so engines may differ in markup and
      // still pass.
      await user.seeWords(FIELD, words);
    }
  });

  test(`lines that are taken away, put back or changed leave all words alone in ${name}`, async ({
    start,
    baseURL,
  }) => {
    test.skip(!hasEngine(name), `${name} is not installed`);
    const user = await start(launch);
    const open = async (text: string) => {
      await user.open(`${baseURL}/gallery/editor?${new URLSearchParams({ text })}`);
      await user.see('Text editor');
    };
    await open('<p>One</p><ul><li>Two</li></ul><h1>Three <i>four</i></h1>');
    // A selection starts behind the first letter of the first element and ends behind the first
    // run of text in the last; a third argument of 0 takes in the first letter too. So this one
    // runs from behind "O" to the end of "Two".
    await user.select(`${FIELD} p`, `${FIELD} li`);
    await user.type(DELETE);
    await user.undo();
    // Undo brings back the words and the selection. The right arrow then collapses it to its end,
    // behind "Two", and Delete pulls the heading up without losing a letter.
    await user.type(`${RIGHT}${DELETE}`);
    await user.seeWords(FIELD, 'OneTwoThree four');

    await open('<ul><li><p>One</p></li><li><p>Two</p></li></ul><h1>Three</h1>');
    await user.select(`${FIELD} li + li p`, `${FIELD} h1`, 0);
    await user.type('XY');
    await user.seeWords(FIELD, 'OneXY');

    await open('<!-- 1 --><p>One</p><!-- 2 --><h1>Two <i>three</i></h1><p>Four</p>');
    await user.select(`${FIELD} p`, `${FIELD} h1`);
    await user.type('XY');
    await user.seeWords(FIELD, 'OXYthreeFour');

    // The selection covers "Two" and "three" across the end of the list. Whichever key removes it,
    // XY must stand between "One" and "four".
    for (const key of [ENTER, BACKSPACE]) {
      await open('<ul><li>One</li><li><p>Two</p></li></ul><u>three</u><i>four</i><h1>Five</h1>');
      await user.select(`${FIELD} li + li p`, `${FIELD} u`, 0);
      await user.type(`${key}XY`);
      await user.seeWords(FIELD, 'OneXYfourFive');
    }

    // The first pair selects backwards, from behind the "T" in the cell up to the end of "One":
    // the "T" goes and "woThree" stays. The second runs across two cells and leaves "T" of the
    // first.
    for (const [first, last, words] of [
      ['td', 'li', 'OneXYwoThree'],
      ['td', 'td + td', 'OneTXY'],
    ]) {
      await open('<ul><li>One</li></ul><table><tbody><tr><td>Two</td><td>Three</td></tr></tbody></table>');
      await user.select(`${FIELD} ${first}`, `${FIELD} ${last}`);
      await user.type('XY');
      await user.seeWords(FIELD, words);
    }

    await open('<p>One <math><mi>x</mi></math> two</p><p>Three</p>');
    await user.select(`${FIELD} p`, `${FIELD} p + p`);
    // Composes "ni" as an input method does and settles on one character, which has to replace the
    // whole selection, formula included.
    await user.compose('ni', '你');
    await user.seeWords(FIELD, 'O你');

    await open('<p></p><h1>One <math><mi>x</mi></math></h1>');
    await user.placeCaret(`${FIELD} p`, false);
    await user.type(`${DELETE}XY`);
    // The page shows the value as a JSON string, so the quotes at both ends make this a check of
    // the whole value. Delete in the empty paragraph must leave the heading a heading.
    await user.see('"<h1>XYOne <math><mi>x</mi></math></h1>"');

    await open('<p>One</p>');
    await user.placeCaret(`${FIELD} p`, false);
    // Two Enters add two empty lines and Backspace takes one of them back.
    await user.type(`${END}${ENTER}${ENTER}${BACKSPACE}`);
    await user.see('"<p>One</p><p><br></p>"');

    await open('<p>One <math><mi>x</mi></math></p>');
    await user.placeCaret(`${FIELD} p`, false);
    await user.type(`${END}XY`);
    await user.see('"<p>One <math><mi>x</mi></math>XY</p>"');

    await open('<p>One</p><p><math><mi>x</mi></math> two</p><p>Three</p>');
    await user.placeCaret(`${FIELD} p`, false);
    // Delete at the end of "One" should remove only the break between the paragraphs, not the
    // formula that begins the next one.
    await user.type(`${END}${DELETE}XY`);
    await user.see('"<p>OneXY<math><mi>x</mi></math> two</p><p>Three</p>"');

    // The page has loaded before, so that no button moves away from the tap.
    for (const [text, caret, button, value] of CHANGED) {
      await open(text);
      await user.placeCaret(`${FIELD} ${caret}`, false);
      await user.tap(button);
      // `stringify` writes the value as the page shows it, with inner quotes escaped as in
      // `start="3"`. For the heading "One" before a list with "Two", "Bullet list" must give one
      // list of both, and undo must bring back the exact markup from before.
      await user.see(JSON.stringify(value));
      await user.undo();
      await user.see(JSON.stringify(text));
    }

    await open('<p>One</p><hr>');
    await user.copy(`${FIELD} p`);
    await user.placeCaret(`${FIELD} hr`, false);
    await user.paste();
    await user.see('"<p>One</p><hr><p>One</p>"');

    for (const formula of ['<p><math><mi>x</mi></math></p>', '<ul><li><math><mi>x</mi></math></li><li>Two</li></ul>']) {
      await open(`<p>One</p>${formula}`);
      // The editor holds a formula in a span, so this finds the block directly around it. Copying
      // leaves that block selected and the paste goes over it: the value stays the same, and XY
      // comes right behind the formula.
      await user.copy(`${FIELD} :has(> span)`);
      await user.paste();
      await user.type('XY');
      await user.see(JSON.stringify(`<p>One</p>${formula.replace('</math>', '</math>XY')}`));
    }

    for (const [text, key, words] of [
      ['<ul><li><math><mi>x</mi></math></li></ul>', ENTER, 'xXY'],
      ['<p>One<math><mi>x</mi></math></p>', BACKSPACE, 'OneXY'],
    ]) {
      await open(text);
      // Picks the outermost span, which is the formula as a whole, and puts the caret behind it.
      // Enter must keep it, giving "xXY", while Backspace removes it, giving "OneXY".
      await user.placeCaret(`${FIELD} :not(span) > span`, true);
      await user.type(`${key}XY`);
      await user.seeWords(FIELD, words);
    }

    await open('<p><b>Two</b> <math><mi>x</mi></math></p>');
    await user.copy(`${FIELD} b`);
    await user.paste();
    await user.type('XY');
    await user.seeWords(FIELD, 'TwoXY x');

    await open('<p>A<math><mi>x</mi></math></p>');
    await user.placeCaret(`${FIELD} p`, false);
    // The right arrow passes "A" and Backspace deletes it; the formula behind the caret has to
    // stay.
    await user.type(`${RIGHT}${BACKSPACE}XY`);
    await user.see('"<p>XY<math><mi>x</mi></math></p>"');

    await open('<p>One<math><mi>x</mi></math></p><p>Two</p>');
    await user.placeCaret(`${FIELD} p`, false);
    // Three steps to the right pass "One". Delete then takes the formula, and the break before
    // "Two" must remain.
    await user.type(`${RIGHT.repeat(3)}${DELETE}XY`);
    await user.see('"<p>OneXY</p><p>Two</p>"');

    await open('<p><span style="font-weight: bold">One <math><mi>x</mi></math></span></p>');
    // Copying serves here to select the paragraph for the button.
    await user.copy(`${FIELD} p`);
    await user.tap('Bold');
    await user.type(`${END}XY`);
    await user.see('XY</');

    await open('<p>One <math><mi>x</mi><mo>+</mo><mn>1</mn></math></p><h1>Two</h1>');
    await user.copy(`${FIELD} p`);
    await user.placeCaret(`${FIELD} h1`, false);
    await user.paste();
    await user.seeWords(FIELD, 'One x+1One x+1Two');
    // The words alone wouldn't show whether the pasted paragraph had swallowed the heading, so
    // this checks that "Two" still ends an `h1`.
    await user.see('>Two</h1>');
  });
}
