/*
 * Checks in a real browser how formatted text comes out: its media with and without a network,
 * folding, wide tables and formulas, the sides of scripts, links in pictures and the full screen
 * viewer. Every test arrives through openTexts, some by way of openCourseText, which signs in
 * first. Both helpers work on the set of problems that the test hands them, and take out the
 * messages about event attributes that did not run. Many checks then measure boxes and ranges in
 * the page, since what counts is where the words end up on the screen.
 */
import type { Page } from '@playwright/test';
import { signIn, waitForServiceWorker } from './app';
import { expect, expectAccessible, test } from './test';

/** What the browser says of an event attribute that it does not run. */
const NOT_RUN = 'Executing inline event handler violates';

/**
 * Waits for the words among the traps before it tidies up, because the browser reports blocked
 * attributes while the page is being built. Messages with another beginning stay in the set.
 */
async function openTexts(page: Page, problems: Set<string>): Promise<void> {
  await page.goto('/gallery/text');
  await expect(page.locator('#traps').getByText('Nothing here runs')).toBeVisible();
  [...problems].filter((problem) => problem.startsWith(NOT_RUN)).forEach((problem) => problems.delete(problem));
}

/** Signed in, so that the text of the course is there. */
async function openCourseText(page: Page, problems: Set<string>): Promise<void> {
  // The gallery comes last because it is loaded as a new page, and by then both the session and
  // the service worker have to be there.
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);
  await openTexts(page, problems);
}

test('a text shows its pictures, sound and video, and again without a network @offline', async ({
  page,
  context,
  problems,
}) => {
  const tokens = new Set<string>();
  const addresses: string[] = [];
  // Listens before the first page opens, so that the requests of the sign-in are recorded too.
  page.on('request', (request) => {
    addresses.push(request.url());
    // Playwright gives header names in lower case. A request without this header yields undefined
    // and adds no token.
    const token = request.headers()['authorization']?.replace('Bearer ', '');
    if (token) {
      tokens.add(token);
    }
  });
  await openCourseText(page, problems);
  const map = page.locator('#course img[alt^="Map"]');
  const video = page.locator('#course video');
  const expectShown = async () => {
    // naturalWidth stays 0 until the picture has been decoded, so 1200 proves that the real file
    // arrived and not just an element for it.
    await expect.poll(() => map.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1200);
    // While its sources are still being looked up, the player begins anew.
    await expect(() => video.evaluate((player: HTMLVideoElement) => player.play())).toPass();
    // The cues can be null while the track is not ready. The poll then compares undefined with 2
    // and tries again.
    await expect.poll(() => video.evaluate((player: HTMLVideoElement) => player.textTracks[0].cues?.length)).toBe(2);
  };
  await expectShown();
  await expect(page.locator('#traps').locator('input, form, script, [onerror]')).toHaveCount(0);
  await expectAccessible(page);

  // Without a token the check below would have nothing to look for and would pass for the wrong
  // reason.
  expect(tokens.size).toBeGreaterThan(0);
  // The serialised page contains the addresses in its attributes, so a token is found whether it
  // stands in the markup or in an address that was requested.
  const seen = [await page.content(), ...addresses].join('\n');
  expect([...tokens].filter((token) => seen.includes(token))).toEqual([]);

  // What was shown and played is stored a moment later, unless the app closes before.
  await expect(async () => {
    // Every try loads the gallery again, as the stored copy shows by an address with downloads in
    // it. The short timeouts below end a try early enough for another one.
    await openTexts(page, problems);
    await expect(map).toBeVisible();
    await video.evaluate((player: HTMLVideoElement) => player.play());
    await expect(map).toHaveAttribute('src', /\/downloads\//, { timeout: 5000 });
    await expect(video.locator('source').first()).toHaveAttribute('src', /\/downloads\//, { timeout: 5000 });
  }).toPass();
  // The network may go only after picture and video both have their stored addresses. The gallery
  // is then opened once more, so the page itself has to come without a network as well.
  await context.setOffline(true);
  await openTexts(page, problems);
  await expectShown();
});

test('a long text unfolds and folds, and a hidden one is measured when it shows', async ({ page, problems }) => {
  await openTexts(page, problems);
  const text = page.locator('#folds');
  const height = () => text.evaluate(({ clientHeight }) => clientHeight);
  await expect.poll(height).toBe(120);
  // Measures the label by a range, not the button, whose own box may reach over the words. The one
  // pixel allows for rounding.
  const isClear = await text.evaluate(({ firstElementChild: words, lastElementChild: button }) => {
    const label = document.createRange();
    label.selectNodeContents(button!);
    return label.getBoundingClientRect().top >= words!.getBoundingClientRect().bottom - 1;
  });
  expect(isClear, 'the button covers no words, however many lines it has').toBe(true);
  await text.getByRole('button', { name: 'Show more' }).click();
  await expect.poll(height).toBeGreaterThan(200);
  // A tap on the words folds the text again, back to the same 120 pixels as at the start.
  await text.locator('p').first().click();
  await expect.poll(height).toBe(120);

  await page.getByRole('button', { name: 'Show or hide' }).click();
  await expect(page.getByText('Short after all')).toBeVisible();
  // This text had no size while it was hidden. Once measured it turns out to be short, so no
  // button may be offered.
  await expect(page.locator('#hidden').getByRole('button')).toHaveCount(0);

  await page.locator('#full p').first().click();
  const viewer = page.locator('page-core-viewer-text');
  await expect(viewer.getByText('About ice')).toBeVisible();
  await expectAccessible(page);
  await viewer.getByRole('button', { name: 'Close' }).click();
  await expect(viewer).toBeHidden();
});

test('a link within a shortened text leads to its own hidden part, whatever others are called', async ({
  page,
  problems,
}) => {
  await openTexts(page, problems);
  const text = page.locator('#full');
  // In the test above a tap on a paragraph of this text opens the viewer. A link has to unfold the
  // text in place instead, which is why no button is left afterwards.
  await text.getByRole('link', { name: 'How thick is it?' }).click();
  await expect(text.getByText('Whoever reads this far')).toBeInViewport();
  await expect(text.getByRole('button')).toHaveCount(0);
});

test('a table that becomes too wide can be scrolled with the keyboard', async ({ page, problems }) => {
  await openTexts(page, problems);
  const box = page.locator('#table .core-wide-content');
  await expect(box).not.toHaveAttribute('tabindex');
  // As with a font or a picture that comes late, the text around it keeps its size.
  await box.getByText('Reeds').evaluate((cell) => cell.replaceChildren('Reeds'.repeat(40)));
  await expect(box).toHaveAttribute('tabindex', '0');
  const name = box.locator('th').first();
  await expect(name).toBeInViewport({ ratio: 0.9 });
  // Arabic in the first heading turns the table round. The box must then show its right end, or
  // the first column would be out of view.
  await name.evaluate((cell) => (cell.textContent = 'المكان'));
  await expect(name, 'the first column stands on the right').toBeInViewport({ ratio: 0.9 });
});

test('what was made for a sheet of paper is whole on a phone, with the looks that its attributes name', async ({
  page,
  problems,
}) => {
  await openTexts(page, problems);
  const text = page.locator('#sheet');
  // Collects the pieces of text that stick out at the left or right. A range gives a rectangle for
  // each line, so one long line in a wrapped paragraph is noticed. With edges at 16 and 374, a
  // line ending at 374.6 passes and one ending at 376 is reported.
  const cutOff = await text.evaluate((text) => {
    const page = text.getBoundingClientRect();
    const words = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    const found: string[] = [];
    while (words.nextNode()) {
      range.selectNodeContents(words.currentNode);
      const isOutside = [...range.getClientRects()].some(
        ({ left, right }) => left < page.left - 1 || right > page.right + 1,
      );
      // Formulas may be wider than the page because they scroll in a box of their own, which is
      // checked below.
      if (isOutside && !words.currentNode.parentElement!.closest('math')) {
        found.push(range.toString());
      }
    }
    return found;
  });
  expect(cutOff).toEqual([]);
  const formula = text.locator('.core-wide-content:has(math)');
  await expect(formula).toHaveAttribute('tabindex', '0');
  await formula.scrollIntoViewIfNeeded();
  // The last fraction has to be out of view first. Otherwise its appearance after scrolling would
  // prove nothing.
  await expect(formula.locator('mfrac').last()).not.toBeInViewport();
  await formula.evaluate((box) => box.scrollTo(box.scrollWidth, 0));
  await expect(formula.locator('mfrac').last()).toBeInViewport();
  const cell = text.getByRole('cell', { name: '20' });
  // The pattern for text-align also accepts -webkit-right, which browsers can compute from an
  // align attribute.
  for (const [look, value] of Object.entries({
    'border-top-width': '0px',
    'padding-left': '9px',
    'text-align': /right$/,
    'vertical-align': 'bottom',
  })) {
    await expect(cell).toHaveCSS(look, value);
  }
});

test('each paragraph begins on the side of its script, whichever way the app runs', async ({ page, problems }) => {
  await openTexts(page, problems);
  /** On which side of the text they stand. */
  const findSides = (id: string) =>
    page.locator(id).evaluate((text) => {
      const box = text.getBoundingClientRect();
      // A div that contains paragraphs is left out, so that its words are not counted twice.
      return [...text.querySelectorAll('p, div:not(:has(p))')].map((paragraph) => {
        const range = document.createRange();
        range.selectNodeContents(paragraph);
        const { left, right } = range.getBoundingClientRect();
        // Compares the gaps beside the words, not the paragraph, which fills the whole width. In a
        // box from 0 to 390, words from 0 to 100 leave gaps of 0 and 290 and so stand on the left.
        return left - box.left < box.right - right ? 'left' : 'right';
      });
    });
  for (const [dir, side] of [
    ['ltr', 'left'],
    ['rtl', 'right'],
  ]) {
    await page.evaluate((dir) => (document.documentElement.dir = dir), dir);
    // These sides are the same in both rounds, while the number below has no letters to go by and
    // follows the direction of the app.
    expect(await findSides('#scripts')).toEqual(['right', 'left', 'right', 'right', 'right']);
    expect(await findSides('#number'), 'it has no script').toEqual([side]);
  }
  await expect(page.getByRole('link', { name: '+44' })).toHaveCSS('direction', 'ltr');

  const code = page.locator('#scripts code');
  const lastOfCode = await code.evaluate((code) => {
    const range = document.createRange();
    // Picks the last character alone. A semicolon has no direction of its own, so among
    // right-to-left text it would jump to the other end of the code.
    range.setStart(code.firstChild!, code.textContent.length - 1);
    range.setEnd(code.firstChild!, code.textContent.length);
    return code.getBoundingClientRect().right - range.getBoundingClientRect().right;
  });
  expect(lastOfCode, 'code ends with its semicolon').toBeLessThan(1);
  const letter = page.locator('#scripts strong');
  const joined = await letter.evaluate((letter) => letter.getBoundingClientRect().width);
  const alone = await letter.evaluate((letter) => {
    // The character on both sides is the zero width non-joiner, which makes the letter take its
    // separate form. It changes the text, so the joined width has to be measured before.
    letter.textContent = `\u200c${letter.textContent}\u200c`;
    return letter.getBoundingClientRect().width;
  });
  expect(joined, 'a letter joins those beside it').toBeLessThan(alone);
});

test('a question opens nothing over the app', async ({ page, problems }) => {
  await openTexts(page, problems);
  await page.locator('#question').getByRole('button', { name: 'Next' }).click();
  await expect(page.locator('#question').getByLabel('Password')).toBeVisible();
  await expect(page.locator(':popover-open')).toHaveCount(0);
});

test('the links in a picture stay in their places when it becomes smaller', async ({ page, problems }) => {
  await openCourseText(page, problems);
  const map = page.locator('#course img[alt^="Map"]');
  const end = page.locator('#course').getByText('Before you go');
  // The target must be out of view now, or the last check would pass without the link.
  await expect(end).not.toBeInViewport();
  await map.scrollIntoViewIfNeeded();
  await expect.poll(async () => (await map.boundingBox())!.width).toBeLessThan(390);
  const { x, y, width, height } = (await map.boundingBox())!;
  // The place is a share of the shown size. On a picture 360 pixels wide it lies 252 from the
  // left, but 840 at the full 1200, so a link that kept its full-size place would be missed.
  await page.mouse.click(x + width * 0.7, y + height * 0.5);
  await expect(end).toBeInViewport();
});

test('a wide picture opens full screen, where wheel and buttons enlarge it', async ({ page, context, problems }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await openCourseText(page, problems);
  const opener = page.locator('#course').getByRole('button', { name: 'Open the picture full screen' });
  await expect(opener).toBeVisible();
  // Copies the whole page as a user would, to see that the picture goes along and the icon of its
  // button does not.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+c');
  const copied = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    return (await item.getType('text/html')).text();
  });
  expect(copied).toContain('Map of the pond');
  expect(copied, 'the magnifying glass of the picture').not.toContain('<svg');
  await opener.click();
  const picture = page.locator('page-core-viewer-image img');
  const width = async () => (await picture.boundingBox())!.width;
  await expect.poll(width).toBe(390);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Zoom in' }).click();
  // One press enlarges by half: 390 times 1.5 is 585.
  await expect.poll(width).toBe(585);

  const { x, y } = (await picture.boundingBox())!;
  const place = { x: 300, y: y + 60 };
  await page.mouse.move(place.x, place.y);
  await page.mouse.wheel(0, -200);
  await expect.poll(width).toBeGreaterThan(800);
  const now = (await picture.boundingBox())!;
  // Compares how far across the picture the mouse is before and after. If the 585 pixels are
  // centred on 390, x is -97.5 and the share is 397.5 / 585, about 0.68. One digit of precision
  // lets it differ by less than 0.05.
  expect((place.x - now.x) / now.width, 'the place under the mouse stays').toBeCloseTo((place.x - x) / 585, 1);

  await page.setViewportSize({ width: 1280, height: 800 });
  const area = page.locator('page-core-viewer-image .area');
  await expect.poll(async () => (await area.boundingBox())!.width).toBe(1280);
});
