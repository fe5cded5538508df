/*
 * Drives the rich text editor on its example page and compares the value of its control with the
 * HTML that is expected. `openEditor` comes first in nearly every test and returns the tools that
 * type, press buttons and read the value, while `paste` imitates the clipboard of another program.
 * Two tables, `UNDONE` and `PASTED`, feed one test each, row after row in the same editor. Where a
 * test changes the browser with an init script, that has to happen before `openEditor` loads the
 * page.
 */
import type { Page } from '@playwright/test';
import { signIn, waitForServiceWorker } from './app';
import { expect, expectAccessible, test } from './test';

/** In milliseconds: so long a field that got the focus takes a caret at its start for a whim of the browser. */
const FOCUSED = 250;

/**
 * Loads the page anew with `text` as the first value, so settings and init scripts made earlier
 * take effect. The tools returned are bound to this page and stay usable until the next load.
 */
async function openEditor(page: Page, text = '') {
  await page.goto(`/gallery/editor?${new URLSearchParams({ text })}`);
  const editor = page.locator('core-rich-text-editor');
  const field = editor.locator('.core-rte-editor');
  await expect(field).toBeVisible();
  // The example page prints the value as JSON, which tells an empty editor, `null`, from an empty
  // string. `expectValue` polls it, so no test has to wait by the clock after a key.
  const readValue = async () => JSON.parse((await page.locator('page-editor-example pre').textContent())!);
  const expectValue = (value: string | null) => expect.poll(readValue).toBe(value);
  const press = (name: string) => editor.getByRole('button', { name }).click();
  /** At the end of the text. */
  const focus = async () => {
    await field.focus();
    await page.keyboard.press('Control+End');
  };
  // The wait comes between the focus and the key. A caret that reaches the start sooner is taken
  // for the browser's own doing, and the text typed next could land elsewhere.
  const focusStart = async () => {
    await field.focus();
    await page.waitForTimeout(FOCUSED);
    await page.keyboard.press('Control+Home');
  };
  /** As the site would give it. */
  const write = async (html: string) => {
    // Goes through the code view, because typing in the formatted field would enter the tags as
    // text. It expects the formatted view to be open and leaves it open, with the caret at the
    // end, so calls can follow each other.
    await press('View code');
    await editor.getByRole('textbox').fill(html);
    await press('View editor');
    await focus();
  };
  return { editor, field, readValue, expectValue, press, focus, focusStart, write };
}

/** Pastes what another program has copied: its HTML, its RTF and its files. */
async function paste(page: Page, html: string, rtf = '', files: readonly string[] = []): Promise<void> {
  // Dispatches the event on the focused element, so the field needs the focus first. A browser
  // inserts nothing by itself for an event made by a script: what appears is the work of the
  // editor. Files travel as base64 because they have to be passed into the page as plain strings.
  await page.evaluate(
    ([html, rtf, ...files]) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.setData('text/html', html);
      dataTransfer.setData('text/rtf', rtf);
      for (const file of files) {
        // `atob` gives one character for each byte, and the codes of these characters are the
        // bytes of the file.
        const bytes = Uint8Array.from(atob(file), (character) => character.charCodeAt(0));
        dataTransfer.items.add(new File([bytes], 'image.png', { type: 'image/png' }));
      }
      const options = { clipboardData: dataTransfer, bubbles: true, cancelable: true };
      document.activeElement!.dispatchEvent(new ClipboardEvent('paste', options));
    },
    [html, rtf, ...files],
  );
}

test('on a small phone with large type, two lines of the text show above the buttons', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 400 });
  const { editor, field } = await openEditor(page);
  // Twice the usual size at the root, so sizes given in `rem` grow as well, those of the buttons
  // included if they use it.
  await page.evaluate(() => (document.documentElement.style.fontSize = '200%'));
  await field.pressSequentially('Frogs sleep in the mud');
  // The number of lines that fit: a height of 120 pixels with lines of 48 gives 2.5. The line
  // height has to be in pixels, since `normal` would become `NaN` and fail the check.
  const height = await field.evaluate((field) => field.clientHeight / parseFloat(getComputedStyle(field).lineHeight));
  expect(height).toBeGreaterThan(2);
  await editor.getByRole('button', { name: 'View code' }).click();
  await expect(editor.locator('textarea')).toBeVisible();
});

test('the line that is written stays in sight while a keyboard comes and goes, and paper has all lines', async ({
  page,
}) => {
  const lines = Array.from({ length: 40 }, (_, line) => `<p>Line ${line}.</p>`);
  const { field, focus } = await openEditor(page, lines.join(''));
  // A ratio of 1 asks for the whole line, not just its upper edge.
  const expectInSight = (line: string) => expect(field.getByText(line)).toBeInViewport({ ratio: 1 });
  await field.getByText('Line 12.').click();
  await page.setViewportSize({ width: 390, height: 420 });
  await expectInSight('Line 12.');
  await focus();
  await page.keyboard.type(' The end');
  await page.setViewportSize({ width: 390, height: 800 });
  await expectInSight('The end');
  await page.emulateMedia({ media: 'print' });
  // No difference between the two heights means that nothing is left to scroll, so paper shows the
  // text to its end.
  expect(await field.evaluate(({ clientHeight, scrollHeight }) => scrollHeight - clientHeight)).toBe(0);
});

test('formats what is typed', async ({ page }) => {
  const { editor, field, expectValue, press } = await openEditor(page);
  await expectAccessible(page);
  await field.click();
  await press('Heading 1');
  await page.keyboard.type('Title');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Some ');
  // With nothing selected, the button sets the format for what is typed next, and a second press
  // ends it. Hence only the word between the two presses is bold.
  await press('Bold');
  await page.keyboard.type('bold');
  await expect(editor.getByRole('button', { name: 'Bold' })).toHaveAttribute('aria-pressed', 'true');
  await press('Bold');
  await page.keyboard.type(' words');
  await page.keyboard.press('Enter');
  await press('Bullet list');
  await page.keyboard.type('one');
  await expectValue('<h1>Title</h1><p>Some <b>bold</b> words</p><ul><li>one</li></ul>');

  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  // An emptied editor gives `null`, not an empty paragraph that would pass for an answer.
  await expectValue(null);
  await press('Normal text');
  await page.keyboard.type('again');
  await page.keyboard.press('Enter');
  await page.keyboard.type('and');
  // Backspace at the start of the second paragraph joins it to the first, `again` and `and`
  // becoming `againand`.
  await page.keyboard.press('Home');
  await page.keyboard.press('Backspace');
  await expectValue('<p>againand</p>');
  await page.keyboard.press('End');
  await press('Bullet list');
  // Typed without a click, so it also shows that the caret stayed at the end when the paragraph
  // became a list item.
  await page.keyboard.type('!');
  await expectValue('<ul><li>againand!</li></ul>');
  await press('Heading 1');
  await expectValue('<h1>againand!</h1>');
});

test('follows later values of its control in both modes', async ({ page }) => {
  const { editor, field, expectValue, press } = await openEditor(page, '<p>First</p>');
  const area = editor.getByRole('textbox');
  const newValue = page.getByRole('button', { name: 'New value' });
  await newValue.click();
  await expect(field).toHaveText('From outside');
  await press('View code');
  await expect(area).toHaveValue('<p>From <b>outside</b></p>');
  await expect(area).toBeFocused();
  await expectAccessible(page);

  // Code is passed on as it was typed, the script included. Only the view of it changes below.
  await area.fill('<p>Typed <i>code</i></p><script>alert(1)</script>');
  await expectValue('<p>Typed <i>code</i></p><script>alert(1)</script>');
  await press('View editor');
  await expect(field).toHaveText('Typed code');
  await press('View code');
  await newValue.click();
  // The exclamation mark must follow the new value, not the code typed before. It stands outside
  // the paragraph because it is typed into the code, behind the closing tag.
  await area.press('Control+End');
  await page.keyboard.type('!');
  await expectValue('<p>From <b>outside</b></p>!');

  await page.getByRole('button', { name: 'Empty' }).click();
  await press('View editor');
  await expect(field).toHaveText('');

  // Emptying from outside keeps the focus but ends the list and the history: two undos must not
  // bring `Sent` back, and `Next` stands in a paragraph.
  await press('Bullet list');
  await page.keyboard.type('Sent');
  await page.getByRole('button', { name: 'Empty' }).click();
  await expect(field).toBeFocused();
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await page.keyboard.type('Next');
  await expectValue('<p>Next</p>');
});

test('keeps the caret in its place', async ({ page }) => {
  const { field, expectValue, focusStart } = await openEditor(page, '<p>From <b>inside</b></p>');
  await focusStart();
  // Seven steps pass `From ` with its five characters and the first two of `inside`. In the new
  // text the same distance ends after `ou`.
  for (let step = 0; step < 7; step++) {
    await page.keyboard.press('ArrowRight');
  }
  // A draft that comes back while the user writes.
  await page.getByRole('button', { name: 'New value' }).evaluate((button) => (button as HTMLElement).click());
  await expect(field).toHaveText('From outside');
  // The button was clicked by a script, which leaves the focus in the field, so the star shows
  // where the caret was put back.
  await page.keyboard.type('*');
  await expectValue('<p>From <b>ou*tside</b></p>');
});

test('takes what is typed as soon as a field changes', async ({ page }) => {
  // Has to be registered before the page is opened. The observer watches the whole document, as
  // the field does not exist yet.
  await page.addInitScript(() => {
    /** Before the app has read whether the user wants formatted text. */
    const type = (_: unknown, watch: MutationObserver) => {
      const field = document.querySelector('.core-rte-editor');
      if (field) {
        // Comes before the change of the text, which the observer would otherwise report, writing
        // `Early` again without end.
        watch.disconnect();
        field.textContent = 'Early';
        // Text set by a script fires no event, so the editor learns of it only from this one.
        field.dispatchEvent(new InputEvent('input'));
      }
    };
    new MutationObserver(type).observe(document, { childList: true, subtree: true });
  });
  const { field, expectValue, focus } = await openEditor(page);
  await focus();
  await page.keyboard.type('!');
  await expectValue('<p>Early!</p>');

  /** Quicker than a busy phone draws. */
  const tapAndType = async (name: string, text: string) => {
    // Click and text share one call, so no timer, promise or frame of the app gets a turn between
    // them. The text lands wherever the click handler itself has put the focus and the caret.
    const button = page.getByRole('button', { name });
    await button.evaluate((element: HTMLElement, text) => {
      element.click();
      document.execCommand('insertText', false, text);
    }, text);
  };
  // The caret starts behind the code, so `?` follows the closing tag. Back in the formatted view
  // it is at the start, where `*` goes. It then stands after one character, and in the new value
  // `-` therefore follows the `F`.
  await tapAndType('View code', '?');
  await expectValue('<p>Early!</p>?');
  await tapAndType('View editor', '*');
  await expectValue('<p>*Early!</p>?');
  await tapAndType('New value', '-');
  await expectValue('<p>F-rom <b>outside</b></p>');
  await expect(field).toHaveText('F-rom outside');
});

/**
 * A key in brackets is the name of a button, the others are pressed on the keyboard. The caret
 * starts at the end of the text, which is why joining lines needs `Home` before `Backspace`. The
 * keys of a row may change the text only in one step, because a single undo has to bring it back.
 * `null` stands for an empty editor.
 */
const UNDONE: readonly [does: string, text: string, keys: readonly string[], value: string | null][] = [
  ['Bold', '<p>One</p>', ['Control+a', '[Bold]'], '<p><b>One</b></p>'],
  ['Italic', '<p>One</p>', ['Control+a', '[Italic]'], '<p><i>One</i></p>'],
  ['Underline', '<p>One</p>', ['Control+a', 'Control+u'], '<p><u>One</u></p>'],
  ['Strikethrough', '<p>One</p>', ['Control+a', '[Strikethrough]'], '<p><strike>One</strike></p>'],
  ['Heading', '<p>One</p>', ['[Heading 2]'], '<h2>One</h2>'],
  ['Normal text', '<h1>One</h1>', ['[Normal text]'], '<p>One</p>'],
  ['Bullet list', '<p>One</p><p>Two</p>', ['Control+a', '[Bullet list]'], '<ul><li>One</li><li>Two</li></ul>'],
  ['Numbered list', '<h1>One</h1>', ['[Numbered list]'], '<ol><li>One</li></ol>'],
  [
    'Normal text beside a list',
    '<h1>One</h1><ol><li>Two</li><li>Three</li></ol>',
    ['Control+a', '[Normal text]'],
    '<p>One</p><ol><li>Two</li><li>Three</li></ol>',
  ],
  [
    'one list of a line and another list',
    '<p>One</p><ul><li>Two</li><li><b>Three</b></li></ul>',
    ['Control+a', '[Numbered list]'],
    '<ol><li>One</li><li>Two</li><li><b>Three</b></li></ol>',
  ],
  ['Clear formatting', '<p><b>One</b></p>', ['Control+a', '[Clear formatting]'], '<p>One</p>'],
  ['joining lines', '<p>One</p><h1>Two <b>three</b></h1>', ['Home', 'Backspace'], '<p>OneTwo <b>three</b></p>'],
  ['emptying', '<p>One</p><p>Two</p>', ['Control+a', 'Backspace'], null],
  ['emptying a list', '<ul><li>One</li></ul>', ['Control+a', 'Delete'], null],
  ['emptying a table', '<table><tbody><tr><td>One</td></tr></tbody></table>', ['Control+a', 'Delete'], null],
  ['cutting', '<p>One <a href="https://example.org/" data-x="1">two</a></p>', ['Control+a', 'Control+x'], null],
];

test('makes a list of the lines that are pasted, and lines of a list', async ({ page, context }) => {
  // Without these permissions the page may not write to the clipboard below.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  const { expectValue, focus, press, write } = await openEditor(page);
  await page.evaluate(() => navigator.clipboard.writeText('One\nTwo\nThree'));
  // Each round ends with an empty editor, on which the next one builds.
  for (const [name, tag] of [
    ['Bullet list', 'ul'],
    ['Numbered list', 'ol'],
  ]) {
    await focus();
    await press(name);
    await page.keyboard.press('Control+v');
    // The caret must be behind the last pasted line, or `Four` would not become the item after
    // `Three`.
    await page.keyboard.press('Enter');
    await page.keyboard.type('Four');
    await expectValue(`<${tag}><li>One</li><li>Two</li><li>Three</li><li>Four</li></${tag}>`);
    await page.keyboard.press('Control+a');
    // The button of the list that is already there takes it apart again, one paragraph for each
    // item.
    await press(name);
    await expectValue('<p>One</p><p>Two</p><p>Three</p><p>Four</p>');
    await page.keyboard.press('Control+a');
    await page.keyboard.press('Delete');
  }
  // Spaces alone count as nothing written.
  await page.keyboard.type('   ');
  await expectValue(null);

  // Inner items become paragraphs too, in the order in which they are read, and keep their bold
  // text.
  await write('<ul><li>One<ul><li>Inner</li><li><b>Next</b></li></ul></li><li>Two</li></ul>');
  await page.keyboard.press('Control+a');
  await press('Bullet list');
  await expectValue('<p>One</p><p>Inner</p><p><b>Next</b></p><p>Two</p>');
});

// The steps build on each other: the empty line turns from a numbered item into a heading, then
// into a bullet item, and the second press of the same button makes it a paragraph. The `>`
// demands that the line stands directly in the field, not inside what it was before.
test('makes a list, a heading and a paragraph of an empty line', async ({ page }) => {
  const { field, press } = await openEditor(page);
  for (const [name, line] of [
    ['Numbered list', 'ol > li'],
    ['Heading 1', 'h1'],
    ['Bullet list', 'ul > li'],
    ['Bullet list', 'p'],
  ]) {
    await press(name);
    await expect(field.locator(`> ${line}`)).toHaveCount(1);
  }
});

test('shows typed lines without code to those who write without formats', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'General' }).click();
  await page.getByRole('switch', { name: 'Format texts' }).uncheck();
  // This loads the app again, so the switch must have been stored. The area then shows `<br>` as a
  // line break and `&lt;` as a plain sign instead of code.
  await page.goto(`/gallery/editor?${new URLSearchParams({ text: '<p>Stop when a&lt;b<br>and c&gt;d.</p>' })}`);
  const area = page.locator('core-rich-text-editor textarea');
  await expect(area).toBeVisible();
  await expect(area).toHaveValue('Stop when a<b\nand c>d.');
  await area.fill('Stop when a<b & c>d.\nThen rest.');
  // Going to the formatted view and back shows the same text as code: the line break has become
  // `<br>` again, and the signs `<`, `&` and `>` are escaped.
  await page.getByRole('button', { name: 'View editor' }).click();
  await page.getByRole('button', { name: 'View code' }).click();
  await expect(area).toHaveValue('<p>Stop when a&lt;b &amp; c&gt;d.<br>Then rest.</p>');
});

test('undoes and does again each command', async ({ page }) => {
  const { expectValue, press, write } = await openEditor(page);
  // The rows share one editor, so the history still holds the earlier ones. One undo must lead
  // back to the text of this row and no further.
  for (const [does, text, keys, value] of UNDONE) {
    await test.step(does, async () => {
      await write(text);
      for (const key of keys) {
        // `[Bold]` becomes `Bold`, the name of the button, while `Control+u` goes to the keyboard
        // as it is.
        await (key.startsWith('[') ? press(key.slice(1, -1)) : page.keyboard.press(key));
      }
      await expectValue(value);
      await page.keyboard.press('Control+z');
      await expectValue(text);
      await page.keyboard.press('Control+Shift+z');
      await expectValue(value);
    });
  }
});

// The text is full of forms a browser would rewrite if it were read back from the document:
// capital tags, attributes without quotes, character references and stray line breaks. The value
// must equal the source to the letter, save for what is typed, so reading the HTML of the field is
// not enough.
test('leaves alone what the user does not touch', async ({ page }) => {
  const text = [
    `<P id="top" class=x data-k>It's &eacute;t&eacute;&#32;<a href="#end" target="_blank">down</a><br />there</P>\r\n`,
    '<!-- note --><script>window.isRun = true</script><img src="data:," alt="">',
    `<video controls data-setup="{}"><track src='/x.vtt'></video><iframe allow="camera" src="about:blank"></iframe>`,
    '<form action="/x"><p>In a form</p><input name="q"></form><svg viewBox="0 0 1 1"><path d="M0 0"></path></svg>',
    '<svg><mask id="a"><path mask="url(#b)"></path></mask></svg><marquee>Moves</marquee><p style="columns: 2">A</p>',
    `<table><tbody><tr>${'<td colspan="1000">A</td>'.repeat(9)}</tr>${'<tr></tr>'.repeat(30)}</tbody></table>`,
    '<ul>\n<li>One\n<ul>\n<li>\n<p>In</p>\n</li>\n</ul>\n</li>\n</ul>',
    '<p id="end" style="position: fixed">End</p>',
  ].join('\n');
  const { field, expectValue, focus } = await openEditor(page, text);
  await focus();
  await page.keyboard.type('!');
  // `replace` changes the first match only, and case counts: `#end` and `id="end"` come earlier
  // but do not match `End`.
  await expectValue(text.replace('End', 'End!'));
  await page.keyboard.press('Enter');
  await page.keyboard.type('New');
  // The new paragraph takes over the style but not the `id`, which may occur only once in a
  // document.
  await expectValue(text.replace('End</p>', 'End!</p><p style="position: fixed">New</p>'));
  // The value keeps these elements, yet the field holds none of them, so what is shown and what is
  // handed on differ.
  await expect(field.locator('script, form, input, [style*=fixed]')).toHaveCount(0);
  expect(await page.evaluate(() => 'isRun' in window)).toBe(false);
});

test('what is written beside a table stands in paragraphs, and the words of the site stay in none', async ({
  page,
}) => {
  const table = '<table><tbody><tr><td>One</td></tr></tbody></table>';
  const { expectValue, focusStart, write } = await openEditor(page, table);
  // The text has no paragraph to write in, so the caret before the table must get one of its own.
  await focusStart();
  await page.keyboard.type('Two');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Three');
  await expectValue(`<p>Two</p><p>Three</p>${table}`);
  // Words that stand in no paragraph stay so when the user writes elsewhere, since wrapping them
  // would change a part left untouched.
  await write('Loose <b>words</b><p>One</p>');
  await page.keyboard.type('!');
  await expectValue('Loose <b>words</b><p>One!</p>');
});

test('a browser that translates the page leaves alone what is written', async ({ page }) => {
  const { focus, expectValue } = await openEditor(page, '<p>Der Teich</p>');
  // As they do it, but for the words.
  await page.evaluate(() => {
    // Leaves out text under `translate="no"`, as translators do, and the `pre`, whose content has
    // to remain readable as JSON for `readValue`.
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT, ({ parentElement }) =>
      parentElement!.closest('[translate="no"], pre') ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
    );
    // Gathered first and replaced afterwards: a walker whose current node has left the document
    // finds no next one.
    const found: Text[] = [];
    while (texts.nextNode()) {
      found.push(texts.currentNode as Text);
    }
    found.forEach((text) => text.replaceWith(Object.assign(document.createElement('font'), { textContent: 'pond' })));
  });
  await focus();
  await page.keyboard.type('!');
  await expectValue('<p>Der Teich!</p>');
});

test('a film in a text stays and can be pasted, but its page does not load', async ({ page }) => {
  const asked: string[] = [];
  // Listens before the editor opens, so a request made by the first drawing of the film is caught
  // as well.
  page.on('request', (request) => asked.push(request.url()));
  const film = '<iframe src="https://films.example/1" title="Frogs" width="320" allow="fullscreen"></iframe>';
  const { field, expectValue, focus } = await openEditor(page, `<p>${film}</p><p>See</p>`);
  await expect(field.frameLocator('iframe').getByText('Frogs')).toBeVisible();
  await focus();
  await page.keyboard.type('! ');
  // A space at the end of a line would collapse, so it is kept as `&nbsp;`.
  await expectValue(`<p>${film}</p><p>See!&nbsp;</p>`);
  await paste(page, film.replace(' allow="fullscreen"', ''));
  await expect(field.locator('iframe')).toHaveCount(2);
  // Enter and Backspace at the start rework the lines around the film, and a frame that is put in
  // anew loads again. Where `srcdoc` is present it wins over `src`, so both frames must still have
  // it.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Backspace');
  await expect(field.locator('iframe[srcdoc]')).toHaveCount(2);
  // These attributes serve the display in the field and must not reach the value.
  await expect(page.locator('page-editor-example pre')).not.toContainText(/srcdoc|sandbox|tabindex/);
  expect(asked.filter((address) => address.startsWith('https://films.example'))).toEqual([]);
});

test('writes each paragraph on the side of its script', async ({ page }) => {
  const { field, expectValue, focus, press, write } = await openEditor(page);
  await focus();
  await page.keyboard.type('שלום');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await press('Bullet list');
  await page.keyboard.type('مرحبا');
  // The script of the typed letters decides: Hebrew and Arabic get `dir="rtl"`, Latin text here
  // needs no attribute, and a list carries it on the list itself, not on the item.
  await expect(field.getByText('שלום')).toHaveCSS('direction', 'rtl');
  await expectValue('<p dir="rtl">שלום</p><p>Hello</p><ul dir="rtl"><li>مرحبا</li></ul>');

  // `Frogs!` keeps the side the site gave it although its letters are Latin, because nobody writes
  // in it. `Pond` changes sides once its words are replaced by Arabic ones.
  await write('<p dir="rtl">Frogs!</p><p dir="ltr">Pond</p><p dir="rtl">שלום</p>');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Hello');
  await expectValue('<p dir="rtl">Frogs!</p><p dir="ltr">Pond</p><p dir="rtl">שלום</p><p dir="ltr">Hello</p>');
  await field.getByText('Pond').selectText();
  await page.keyboard.type('مرحبا');
  await expectValue('<p dir="rtl">Frogs!</p><p dir="rtl">مرحبا</p><p dir="rtl">שלום</p><p dir="ltr">Hello</p>');
});

const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * RTF carries a picture as hexadecimal digits, so the base64 is turned into bytes first.
 * `String.raw` keeps the backslashes, which would otherwise begin escapes.
 */
const RTF_PICTURE = String.raw`{\pict{\*\picprop}\picw1\pngblip\bliptag-1{\*\blipuid 0a}${Buffer.from(PIXEL, 'base64').toString('hex')}}`;
/**
 * A web page cannot load a `file:` address, so the picture has to come from the files or the RTF
 * of the same paste, or be dropped.
 */
const DEVICE_PICTURE = '<img width=8 src="file:///C:/Users/lena/clip_image001.png">';

/** A paragraph of a list as word processors write it. */
function item(label: string, text: string, level = 1, list = 'l0 level1 lfo1'): string {
  // The lists are told apart by this style alone, as there is no list element: level 2 turns `l0
  // level1 lfo1` into `l0 level2 lfo1`, an inner item of the same list, while `l1 level1 lfo2`
  // begins another one.
  const style = `text-indent:-18.0pt;mso-list:\n${list.replace('level1', `level${level}`)}`;
  // The label is ordinary text in the paragraph and must not end up in the item. It still counts:
  // `3.` makes a numbered list that starts at 3.
  const bullet = `<span style='font-family:Symbol'><span style='mso-list:Ignore'>${label}<span>&nbsp; </span></span></span>`;
  return `<p class=MsoListParagraph style='${style}'><![if !supportLists]>${bullet}<![endif]>${text}<o:p></o:p></p>\n\n`;
}

/**
 * A pattern stands where the exact result is left to the browser, such as the bytes of a converted
 * picture. The same device address is dropped when it comes alone, but becomes a `data:` picture
 * when a file or the RTF brings the content.
 */
const PASTED: readonly [what: string, html: string, value: RegExp | string, rtf?: string, files?: readonly string[]][] =
  [
    [
      'lists of a word processor',
      item('·', 'One') + item('o', 'Inner', 2) + item('·', 'Two') + item('3.', 'Three', 1, 'l1 level1 lfo2'),
      '<ul><li>One<ul><li>Inner</li></ul></li><li>Two</li></ul><ol start="3"><li>Three</li></ol>',
    ],
    [
      'text of a word processor',
      `<html><head><style>p {margin: 0}</style></head><body><!--StartFragment-->\n<h1>Title<o:p></o:p></h1>\n
     <p class=MsoNormal dir=RTL style='text-align:right;mso-x:y'><span lang=HE style='font-family:"Arial"'>שלום</span></p>`,
      '<h1>Title</h1><p dir="RTL">שלום</p>',
    ],
    [
      'bold from a document in the browser',
      '<b style="font-weight:normal"><p>A <span style="font-weight:700">b</span></p></b>',
      /^<p>A <(b|span)[^>]*>b<\/\1><\/p>$/,
    ],
    ['items without their list', '<li>One</li>\n<li>Two</li>', '<ul><li>One</li><li>Two</li></ul>'],
    ['a device address', `<p>Look: ${DEVICE_PICTURE}</p>`, '<p>Look: </p>'],
    ['a picture and its file', DEVICE_PICTURE, /^<p><img width="8" src="data:image\/webp;[^"]+"><\/p>$/, '', [PIXEL]],
    [
      'pictures in a text',
      `<p>Look: ${DEVICE_PICTURE}</p>`,
      /^<p>Look: <img width="8" src="data:image[^"]+"><\/p>$/,
      RTF_PICTURE,
    ],
    ['a picture file', '', /^<p><img src="data:image\/webp;[^"]+"><\/p>$/, '', [PIXEL]],
    [
      'media of a site, with the key of whoever copied them',
      `<video controls src="https://a.org/pluginfile.php/1/a.webm?key=k1" poster="https://a.org/pluginfile.php/1/a.png?rev=2&key=k1"></video>
       <a href="https://a.org/pluginfile.php/1/a.pdf?token=t1">a</a>`,
      /^(?!.*(key|token)=).*src="[^"]+a\.webm".*poster="[^"]+a\.png\?rev=2".*href="[^"]+a\.pdf"/s,
    ],
    [
      'a picture of a web page, whose other sizes only that page can find',
      '<p><img src="https://a.org/1.png" srcset="/2.png 2x" alt="Frog"></p>',
      '<p><img src="https://a.org/1.png" alt="Frog"></p>',
    ],
    ['scripts', '<b>bold</b><script>x()</script><iframe src="javascript:x()"></iframe>', '<p><b>bold</b></p>'],
  ];

test('takes over what other programs copy', async ({ page }) => {
  const { readValue, expectValue, write } = await openEditor(page);
  for (const [what, html, value, rtf, files] of PASTED) {
    await test.step(what, async () => {
      // Empties the editor and also gives it the focus, which `paste` relies on.
      await write('');
      await paste(page, html, rtf, files);
      await (value instanceof RegExp ? expect.poll(readValue).toMatch(value) : expectValue(value));
      // A paste has to be one step of the history, even if its pictures were converted on the way.
      await page.keyboard.press('Control+z');
      await expectValue(null);
    });
  }
});

test('a picture that is pasted stays small where the browser writes no WebP', async ({ page }) => {
  await page.addInitScript(() => {
    // The browser's own method is taken out before it is replaced, or the new one would call
    // itself without end. A canvas asked for a type it cannot write gives PNG, which is imitated
    // here, so the editor must look at the result and turn to JPEG.
    const { toDataURL } = HTMLCanvasElement.prototype;
    HTMLCanvasElement.prototype.toDataURL = function (type, quality) {
      return toDataURL.call(this, type === 'image/webp' ? 'image/png' : type, quality);
    };
  });
  const { focus, readValue } = await openEditor(page);
  await focus();
  await paste(page, '', '', [PIXEL]);
  await expect.poll(readValue).toMatch(/^<p><img src="data:image\/jpeg;[^"]+"><\/p>$/);
});

test('pictures keep the addresses of the site', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);
  // The site's own address is what the value must keep, while the field shows the picture from an
  // address with `/files/`.
  const address = `${site.url}/pluginfile.php/1/core_admin/logo/1/logo.png`;
  const image = `<img src="${address}" alt="Logo">`;
  const asked: string[] = [];
  // The app itself asks with the key in a header.
  page.on('request', (request) => request.resourceType() === 'image' && asked.push(request.url()));
  const { field, expectValue, focusStart } = await openEditor(page, `<p>Look: ${image}</p>`);
  const shown = field.getByAltText('Logo');
  await expect(shown).toHaveAttribute('src', /\/files\//);
  await focusStart();
  await page.keyboard.type('!');
  await expectValue(`<p>!Look: ${image}</p>`);

  // A copy of the shown picture does not give the user's key away.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+c');
  // Ends the selection, so the paste adds a second picture instead of replacing the first.
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Control+v');
  await expect(shown).toHaveCount(2);
  await expect(page.locator('page-editor-example pre')).not.toContainText('key=');
  // Only image requests were gathered, so this tells that the browser did not try the plain
  // address, not even for a moment before the shown one was set.
  expect(asked, 'by the browser, without the key of the user').not.toContain(address);
});
