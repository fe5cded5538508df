/*
 * Plays the keyboards of phones against the text editor, through the DevTools protocol, since
 * ordinary key presses do not compose words. Each row of the table gives a marked text, what the
 * keyboard does and the value expected afterwards. For each row the Android test opens the text,
 * places the selection where the marks stood, runs the keyboard and compares the value that the
 * example page prints. The iPhone test shares the opening and the comparison, but sends a single
 * Enter key itself.
 */
import { type CDPSession, type Page, devices } from '@playwright/test';
import { expect, test } from './test';

/** What phones say in place of the name of a key. */
const UNNAMED = { key: 'Unidentified', windowsVirtualKeyCode: 229 };
/** As the browser numbers it. */
const SHIFT = 8;
/** In milliseconds: so long a field that got the focus takes a caret at its start for a whim of the browser. */
const FOCUSED = 250;
const FORMULA = '<math><mi>x</mi></math>';
/**
 * One row puts its closing mark inside "Three", so that a selection begins in the paragraph before
 * the table and ends in the second cell.
 */
const TABLE = '<table><tbody><tr><td>Two</td><td>Three</td></tr></tbody></table>';

/** It writes what it takes for a word, and not what was typed. */
class Keyboard {
  constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  /** Shows what it has heard, and writes the last of it. */
  async write(...heard: readonly string[]): Promise<void> {
    // Each text replaces the one before it while the composition is open: "n", then "ni", then
    // "你". Inserting the last one closes the composition and leaves it as plain text. At least one
    // text is needed, as the last one is read without a check.
    for (const text of heard) {
      await this.compose(text);
    }
    await this.insert(heard.at(-1)!);
  }

  /** Writes another word in the place of those letters of the text. */
  async replace(start: number, end: number, word: string): Promise<void> {
    await this.compose(word, { replacementStart: start, replacementEnd: end });
    await this.insert(word);
  }

  /**
   * Goes in without a composition before it when called directly, which is how a paste from the
   * keyboard's clipboard arrives, line breaks included.
   */
  async insert(text: string): Promise<void> {
    await this.session.send('Input.insertText', { text });
  }

  async press(key: 'Backspace' | 'Enter'): Promise<void> {
    // Enter goes through the ordinary keyboard of the page. Backspace is sent without its name, so
    // the page cannot tell from the key what was pressed.
    if (key === 'Enter') {
      return this.page.keyboard.press(key);
    }
    // A key without a name deletes nothing by itself; the command sent along makes the browser do
    // it.
    await this.session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...UNNAMED, commands: ['deleteBackward'] });
    await this.session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...UNNAMED });
  }

  private async compose(text: string, place = {}): Promise<void> {
    // The caret stands behind the composed text. A place to replace is added when there is one;
    // without it the text goes where the caret or selection is.
    const caret = { selectionStart: text.length, selectionEnd: text.length };
    await this.session.send('Input.imeSetComposition', { text, ...caret, ...place });
  }
}

/** From a text to another one, with what lies between the two marks selected. */
const WRITTEN: readonly [what: string, text: string, write: (keyboard: Keyboard) => Promise<void>, value: string][] = [
  [
    'letters become others within two formats',
    '<p><span lang="en">The <b>a[]b</b> pond</span></p>',
    async (keyboard) => {
      // Two words follow each other without a click between them, so the second also tests where
      // the first one left the caret.
      await keyboard.write('n', 'ni', '你');
      await keyboard.write('h', 'hao', '好');
    },
    '<p><span lang="en">The <b>a你好b</b> pond</span></p>',
  ],
  [
    'letters take the place of a formula and what follows',
    `<p>One [${FORMULA} two]</p>`,
    (keyboard) => keyboard.write('n', 'ni', '你'),
    '<p>One 你</p>',
  ],
  [
    'letters take the place of words in two cells',
    `<p>O[ne</p>${TABLE.replace('Th', 'Th]')}`,
    (keyboard) => keyboard.write('n', 'ni', '你'),
    '<p>O你</p><table><tbody><tr><td></td><td>ree</td></tr></tbody></table>',
  ],
  [
    'a word is suggested in the place of another one',
    '<p class="x">I like <i>frg[]os</i> a lot</p>',
    (keyboard) => keyboard.replace(7, 12, 'frogs'),
    '<p class="x">I like <i>frogs</i> a lot</p>',
  ],
  [
    'a sentence is dictated',
    '<p>One.[]</p>',
    async (keyboard) => {
      await keyboard.write(' frog', ' frogs leap', ' Frogs sleep in the mud.');
      await keyboard.press('Enter');
      await keyboard.write('fly', 'Flies don’t');
    },
    '<p>One. Frogs sleep in the mud.</p><p>Flies don’t</p>',
  ],
  [
    'several lines come from the clipboard of the keyboard',
    '<p>O[]ne</p>',
    async (keyboard) => {
      // The line break parts the paragraph: "a" ends the first line and "b" begins the second. The
      // "c" written next shows that the caret stands right behind "b".
      await keyboard.insert('a\nb');
      await keyboard.write('c');
    },
    '<p>Oa</p><p>bcne</p>',
  ],
  [
    'Enter parts a line that has looks of its own',
    '<p class="x" style="color: red">One[] two</p>',
    async (keyboard) => {
      await keyboard.press('Enter');
      await keyboard.write('x');
    },
    '<p class="x" style="color: red">One</p><p class="x" style="color: red">x two</p>',
  ],
  [
    'Enter leaves an inner list',
    '<ul><li>One<ul><li>In[]</li></ul></li></ul>',
    async (keyboard) => {
      // The first Enter makes an empty item in the inner list, the second turns that item into one
      // of the outer list, where the "x" then lands.
      await keyboard.press('Enter');
      await keyboard.press('Enter');
      await keyboard.write('x');
    },
    '<ul><li>One<ul><li>In</li></ul></li><li>x</li></ul>',
  ],
  [
    'Enter takes the place of words in two lines',
    '<p>O[ne</p><p>T]wo</p>',
    async (keyboard) => {
      // The selected words go, but the two lines stay apart: "O" remains in the first and "wo" in
      // the second, with the caret before it.
      await keyboard.press('Enter');
      await keyboard.write('x');
    },
    '<p>O</p><p>xwo</p>',
  ],
  [
    'Backspace joins two lines',
    '<h1>One</h1><ul><li>[]Two</li></ul>',
    async (keyboard) => {
      // The list item moves up into the heading and its list disappears. The "x" lands at the
      // seam, between "One" and "Two".
      await keyboard.press('Backspace');
      await keyboard.write('x');
    },
    '<h1>OnexTwo</h1>',
  ],
];

/** Opens the text without its two marks, and selects what stands between them. */
async function open(page: Page, marked: string): Promise<void> {
  // The marks are taken out before the text reaches the editor; their places are worked out again
  // below from the marked text.
  await page.goto(`/gallery/editor?${new URLSearchParams({ text: marked.replace(/[[\]]/g, '') })}`);
  const field = page.locator('.core-rte-editor');
  await field.focus();
  await page.waitForTimeout(FOCUSED);
  await field.evaluate((field, marked) => {
    // Collects the text nodes in document order, up to 99 of them. Once the walker runs out it
    // returns null, and the filter drops those.
    const listTexts = (root: Node) => {
      const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
      return Array.from({ length: 99 }, () => texts.nextNode() as Text).filter(Boolean);
    };
    // The two lists are matched by index, so the editor must show the same text nodes as the
    // marked text has. A mark therefore has to stand in a node with other text: alone in a node it
    // would shift the ones after it.
    const shown = listTexts(field);
    const texts = listTexts(new DOMParser().parseFromString(marked, 'text/html').body);
    const [start, end] = ['[', ']'].map((mark) => {
      const index = texts.findIndex(({ data }) => data.includes(mark));
      // The offset is the length of what precedes the mark, not counting an opening mark in the
      // same node. For "One[] two" both ends come out as 3.
      return [shown[index], texts[index].data.split(mark)[0].replace('[', '').length] as const;
    });
    return new Promise((resolve) => {
      // The event comes some time after the selection is set, and the editor may depend on it, so
      // typing waits for it. The listener is in place before the change.
      document.addEventListener('selectionchange', resolve, { once: true });
      getSelection()!.setBaseAndExtent(...start, ...end);
    });
  }, marked);
}

async function expectValue(page: Page, value: string): Promise<void> {
  // The page prints the value as JSON, so the expected one is written the same way, with its
  // quotes escaped.
  await expect(page.locator('page-editor-example pre').last()).toHaveText(JSON.stringify(value));
}

test.describe('on Android', () => {
  test.use({ userAgent: devices['Pixel 7'].userAgent, hasTouch: true });

  test('a keyboard on the screen composes words, puts others in their place and parts lines', async ({ page }) => {
    // One session serves all the rows, as it belongs to the page and outlives its navigations.
    const keyboard = new Keyboard(page, await page.context().newCDPSession(page));
    for (const [what, text, write, value] of WRITTEN) {
      await test.step(what, async () => {
        await open(page, text);
        await write(keyboard);
        await expectValue(page, value);
      });
    }
  });
});

test.describe('on an iPhone', () => {
  test.use({ userAgent: devices['iPhone 15'].userAgent, hasTouch: true });

  test('Enter makes a new line also where a sentence would begin with a capital letter', async ({ page }) => {
    // The vendor has to be in place before the app's scripts run, so it is set ahead of the
    // navigation in the opening step.
    await page.addInitScript(() => Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' }));
    await open(page, '<ul><li>One[]</li></ul>');
    const session = await page.context().newCDPSession(page);
    // A phone that is about to write a capital letter reports Enter with Shift held. The editor
    // must still begin a new item, and not just break the line within the old one.
    const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r', modifiers: SHIFT };
    await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...enter });
    await expectValue(page, '<ul><li>One</li><li></li></ul>');
  });
});
