/*
 * Drives the gallery pages of the basic components: tabs, blocks, form, charts, navigation bar and
 * long list. The tests open their own pages and hand nothing on to each other. Where roles and
 * texts cannot tell enough, they measure inside the page, with computed styles, boxes of elements
 * and the pixels of a canvas. Some also change the document itself, its direction or font size,
 * and a fresh load of the page undoes that.
 */
import type { Page } from '@playwright/test';
import { expect, expectAccessible, test } from './test';

const tab = (page: Page, name: string) => page.getByRole('tab', { name });

test('the content of a tab is made when it is first selected, and kept', async ({ page }) => {
  await page.goto('/gallery/tabs');
  const field = page.getByLabel('Kept while another tab shows');
  await field.fill('typed');
  await expect(page.getByText('I am shown, and number 1 to be made.')).toBeVisible();

  await tab(page, 'Participants').click();
  // The number counts the contents in the order they are made. Participants gets 2, which shows
  // that the other tabs had not been made in advance.
  await expect(page.getByText('I am shown, and number 2 to be made.')).toBeVisible();
  await expect(page.getByText('I am hidden, and number 1 to be made.')).toBeHidden();

  // After the arrow only the focus is checked. The selection is checked after Enter, when the
  // return to Overview must be logged as a third entry.
  await page.keyboard.press('ArrowLeft');
  await expect(tab(page, 'Overview')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(field).toHaveValue('typed');
  await expect(page.getByText('Selected so far: Overview, Participants, Overview')).toBeVisible();
  await expectAccessible(page);
});

test('a page whose content has no height is reported', async ({ page, problems }) => {
  await page.goto('/gallery/blocks');
  await page.locator('page-blocks-example ion-content').evaluate((content) => (content.style.maxHeight = '0'));
  // The report comes some time after the style has changed, so it is polled for. Comparing the
  // whole array also makes sure that nothing else was reported.
  await expect.poll(() => [...problems]).toEqual(['The content of page-blocks-example has no height']);
  // This problem was provoked, so it is taken out before the test ends with the fixture still
  // holding it.
  problems.clear();
});

test('titles that do not fit slide, and a tab that goes gives way to the next one', async ({ page }) => {
  await page.goto('/gallery/tabs?selectedIndex=4');
  // A ratio of 0.95 asks for nearly the whole title, so one that is cut off at the edge does not
  // pass.
  await expect(tab(page, 'Competencies')).toBeInViewport({ ratio: 0.95 });
  // One tab earlier the last title is still cut off, which gives the Next button something to do.
  // Once the end is reached the button goes.
  await page.goto('/gallery/tabs?selectedIndex=3');
  await expect(tab(page, 'Grades')).toHaveAttribute('aria-selected', 'true');
  await expect(tab(page, 'Competencies')).not.toBeInViewport({ ratio: 0.95 });
  await page.getByRole('button', { name: 'Next' }).click();
  await expect(tab(page, 'Competencies')).toBeInViewport({ ratio: 0.95 });
  await expect(page.getByRole('button', { name: 'Next' })).toBeHidden();

  await tab(page, 'Overview').click();
  await expect(page.getByText('Selected so far: Grades, Overview')).toBeVisible();
  await expect(page.locator('#single').getByText('It needs no bar.')).toBeVisible();
  // A group with one tab shows its content without offering a tab to select.
  await expect(page.locator('#single').getByRole('tab')).toHaveCount(0);
  await page.getByRole('button', { name: 'Give or take away' }).click();
  await expect(tab(page, 'Grades')).toHaveCount(0);
  await expect(tab(page, 'Overview')).toHaveAttribute('aria-selected', 'true');
});

test('a full stop ends its text, which stands where those of the app do, whichever way it runs', async ({ page }) => {
  await page.goto('/gallery/blocks');
  /** Where the full stop stands and where the text, for a text in each direction. */
  const findSides = (dir: string) =>
    page
      .locator('.core-column')
      .first()
      .evaluate((column, dir) => {
        document.documentElement.dir = dir;
        // The two texts run in opposite directions and both end in a full stop. Their order is
        // that of the sides expected below.
        return ['Go on.', 'נמשיך.'].map((words) => {
          const text = document.createElement('p');
          text.textContent = words;
          column.append(text);
          // The paragraph can be wider than its words, so a range around the characters is
          // measured instead of the element.
          const place = (start: number, end: number) => {
            const range = document.createRange();
            range.setStart(text.firstChild!, start);
            range.setEnd(text.firstChild!, end);
            return range.getBoundingClientRect();
          };
          // True when the words begin at the left edge of the paragraph, with less than a pixel of
          // tolerance. It is about the left in both directions, so a text aligned to the right
          // gives false.
          const isAtStart = Math.abs(place(0, words.length).left - text.getBoundingClientRect().left) < 1;
          return [place(words.length - 1, words.length).left < place(0, 1).left ? 'left' : 'right', isAtStart];
        });
      }, dir);
  // The side of the full stop follows the text and stays the same in both directions of the app:
  // right for the first, left for the second. Only the alignment turns, from [right, true] and
  // [left, true] in ltr to [right, false] and [left, false] in rtl.
  const stops = ['right', 'left'];
  expect(await findSides('ltr')).toEqual(stops.map((side) => [side, true]));
  expect(await findSides('rtl')).toEqual(stops.map((side) => [side, false]));
});

test('a switch shows where it stands, also when the system replaces all colours', async ({ page }) => {
  // Forced colours override those of the style sheets, so a state shown by an ordinary background
  // colour would no longer be seen.
  await page.emulateMedia({ forcedColors: 'active' });
  await page.goto('/gallery/form');
  const toggle = page.getByRole('switch').first();
  const colour = () => toggle.evaluate((field) => getComputedStyle(field).backgroundColor);
  const before = await colour();
  await toggle.click();
  await expect.poll(colour).not.toBe(before);
});

test('a chart follows its numbers, and says them', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/gallery/charts');
  const chart = page.getByRole('img', { name: 'The salt road: 5' }).first();
  await expect(chart).toHaveCSS('width', '500px');
  await expect(chart).toHaveCSS('height', '300px');
  // The drawing has no elements to look at, so its pixels are compared as a data URL.
  const drawing = () => chart.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  const before = await drawing();
  await page.getByRole('button', { name: 'One more vote' }).click();
  // The end of the pattern is anchored, so 9 has to be the last thing said and not the start of a
  // longer number.
  await expect(chart).toHaveAccessibleName(/Nine and a half maps: 9$/);
  await expect.poll(drawing).not.toBe(before);
  // It stands in the middle, whichever way the app runs.
  const findSpace = (dir: string) =>
    chart.evaluate((canvas, dir) => {
      document.documentElement.dir = dir;
      // Gives the space to the left and to the right of the canvas within its parent. Rounding
      // keeps fractions of a pixel from making equal sides differ.
      const [chart, box] = [canvas, canvas.parentElement!].map((element) => element.getBoundingClientRect());
      return [chart.left - box.left, box.right - chart.right].map(Math.round);
    }, dir);
  const [space] = await findSpace('ltr');
  // Without this, a chart that fills its box would pass as centred, with 0 on both sides.
  expect(space).toBeGreaterThan(0);
  expect(await findSpace('ltr')).toEqual([space, space]);
  expect(await findSpace('rtl')).toEqual([space, space]);
  await page.setViewportSize({ width: 390, height: 800 });
  // The chart shrinks with the window: 390 less 32 leaves 358.
  await expect(chart).toHaveCSS('width', '358px');
  await expectAccessible(page);
});

test('a navigation bar leads to the neighbours and says more', async ({ page }) => {
  await page.goto('/gallery/navigation-bar');
  // The first chapter has nothing before it, so the button is absent and not merely disabled.
  await expect(page.getByRole('button', { name: 'Previous' })).toHaveCount(0);
  await page.getByRole('button', { name: 'About this chapter' }).click();
  await expect(page.locator('ion-modal').getByText('No larger than a pea.')).toBeVisible();
  await page.locator('ion-modal').getByRole('button', { name: 'Close' }).click();

  await page.getByRole('button', { name: 'Next' }).click();
  await expect(page.getByRole('heading', { name: 'The tadpole' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'About this chapter' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Previous' }).click();
  await expect(page.getByRole('heading', { name: 'The egg' })).toBeVisible();
});

for (const name of ['blocks', 'form']) {
  test(`/gallery/${name} holds texts of twice the usual size`, async ({ page }) => {
    await page.goto(`/gallery/${name}`);
    const column = page.locator(`page-${name}-example :is(.core-column, .core-column-reading)`);
    await expect(column).toBeVisible();
    await expectAccessible(page);

    // Sizes given in rem follow the font size of the root, so this doubles them without zooming
    // the page.
    await page.evaluate(() => (document.documentElement.style.fontSize = '200%'));
    // Keeps the elements whose content is wider than they are: 340 in a box of 300 is cut off.
    // Inline elements report a clientWidth of 0 and are left out, as they would be counted
    // wrongly.
    const cutOff = await column.evaluate((element) =>
      [...element.querySelectorAll('*')].filter((part) => part.clientWidth && part.scrollWidth > part.clientWidth),
    );
    expect(cutOff).toHaveLength(0);
    await expectAccessible(page);
  });
}

test('a list that comes page by page goes on by itself, and after a failure when the user wants it', async ({
  page,
}) => {
  const rows = page.getByRole('listitem');
  // In a window this tall the list fills itself without any scrolling, up to the 60 rows after
  // which loading fails.
  await page.setViewportSize({ width: 390, height: 3000 });
  await page.goto('/gallery/long-list');
  await expect(rows).toHaveCount(60);
  await page.getByRole('button', { name: 'Try again' }).click();
  // Trying again brings 20 rows, from 60 to 80. The last 20 come when the end of the list is
  // scrolled into view.
  await expect(rows).toHaveCount(80);
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows).toHaveCount(100);
  await expect(page.locator('core-load-more')).toHaveCount(0);
});
