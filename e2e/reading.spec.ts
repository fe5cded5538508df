/*
 * Drives the app in a browser through what learners read: a course downloaded for use without a
 * network, printed pages, packages, web links and external tools. Each test loads the start page
 * and signs in, then finds its way by roles and visible names. The helpers at the top hold steps
 * that recur, such as going back or reaching into a package that lies in nested frames. Where the
 * page can't show an outcome, a test asks the site through site.control, which also adds records
 * or makes a function fail.
 */
import type { Page } from '@playwright/test';
import { dismiss, openActivity, openCourse, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

/**
 * The test that opens this address answers it by a route of its own, so nothing is fetched from
 * outside.
 */
const OUTSIDE = 'https://frogs.example/count';

/**
 * Several pages may hold a Back button at once. last() takes the latest one in the document, where
 * a plain locator would fail on more than one match.
 */
const back = (page: Page) => page.getByRole('button', { name: 'Back' }).last().click();
/**
 * The search stays within the course's modules and asks for the exact name, so neither the same
 * words elsewhere nor a longer name can match.
 */
const open = (page: Page, name: string) =>
  page.locator('core-course-module').getByRole('button', { name, exact: true }).click();
/**
 * The package's page lies in a frame within a frame. Frame locators are resolved at each use, so
 * the result can be kept while the package moves from page to page.
 */
const findPackage = (page: Page) => page.locator('core-iframe').last().frameLocator('iframe').frameLocator('iframe');

/**
 * Goes from one page of a package to another, until the old one is gone. Each has a process of its own, and Playwright
 * takes the end of one in which it looks for something for that of the browser.
 */
async function turnPage(page: Page, name: string): Promise<void> {
  // The wait starts before the click, because a frame that goes right after it would be missed
  // otherwise. The filter ignores frames that don't belong to a package.
  const gone = page.waitForEvent('framedetached', (frame) => frame.url().includes('/packages/'));
  await page.getByRole('button', { name }).click();
  await gone;
}

test('a learner downloads a course and reads all of it on the road @offline', async ({ page, context }) => {
  // The app looks in at the content host once, so that nothing has to be opened there while there is a network.
  const visited = page.waitForEvent('framedetached', (frame) => frame.url().includes('/host.html'));
  await page.goto('/');
  await signIn(page);
  // Both must be over before the network goes: the visit to the content host, whose frame may come
  // and go while the app loads, and the copy that the reload below starts from.
  await Promise.all([visited, waitForOfflineCopy(page)]);
  await openCourse(page, 'Biology');
  await page.locator('page-core-course-section').getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Download course' }).click();
  // The new name of the button is the sign that the download has ended. It gets three minutes, as
  // a whole course is fetched.
  await expect(page.getByRole('button', { name: 'Download course again' })).toBeVisible({ timeout: 180_000 });
  await page.keyboard.press('Escape');
  const map = page.locator('core-course-module').filter({ hasText: 'Map of the pond' });
  // Checked while there is still a network, so that a failure here points to the download and not
  // to reading without one.
  await expect(map.getByRole('button', { name: 'Open the file' })).toBeVisible();

  await context.setOffline(true);
  // The reload throws away what the running app held in memory, so from here on everything has to
  // come from the device.
  await page.reload();
  await open(page, 'Who eats whom');
  const book = page.locator('addon-mod-book-index');
  await expect(book.getByRole('img', { name: 'The pond in summer' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Contents' }).last().click();
  await expectAccessible(page);
  await page.getByRole('button', { name: 'The heron' }).click();
  await expect(book).toContainText('It stands on one leg');
  await back(page);
  // The book is opened a second time and must show the heron's chapter at once: it keeps the place
  // where the reader left.
  await open(page, 'Who eats whom');
  await expect(book).toContainText('It stands on one leg');
  await back(page);

  await open(page, 'A walk around the pond');
  const walk = findPackage(page);
  await walk.getByRole('link', { name: 'First stop: the planks' }).click();
  await walk.getByRole('link', { name: 'Next: the reeds' }).click();
  await expect(walk.getByRole('heading', { name: 'The reeds' })).toHaveCSS('color', 'rgb(32, 94, 99)');
  // An image that failed to load has a naturalWidth of 0 and can still count as visible, so the
  // width is what proves that the file came.
  await expect(walk.getByRole('img')).toHaveJSProperty('naturalWidth', 320);
  await back(page);

  await open(page, 'Maps and worksheets');
  // Names are compared by part and without regard to case, so without exact this would also match
  // a button called “Maps and worksheets”.
  await page.getByRole('button', { name: 'Worksheets', exact: true }).click();
  await page.getByRole('button', { name: 'Spring' }).click();
  await expectAccessible(page);
  const saved = page.waitForEvent('download');
  await page.locator('core-file').getByText('Count the eggs.pdf').click();
  expect((await saved).suggestedFilename()).toBe('Count the eggs.pdf');
});

test('a text is printed to its end, without what stands around it', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'How to take a water sample');
  const end = page.getByText('Keep the jar in the shade');
  // A ratio of 1 asks for the whole element, so this also holds when a part of it is in view. If
  // the end were visible on the screen already, the check in print would prove little.
  await expect(end).not.toBeInViewport({ ratio: 1 });

  await page.emulateMedia({ media: 'print' });
  await expect(page.getByRole('tablist')).toBeHidden();
  const { y, height } = (await end.boundingBox())!;
  // The document itself has to reach down to the end of the text: with y at 1500 and a height of
  // 40, it needs at least 1540. If the text still scrolled in a box of its own, the document would
  // stay shorter.
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBeGreaterThanOrEqual(y + height);
});

test('a conversation is printed from its first message on', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await page.getByRole('tab', { name: 'Messages' }).click();
  await page.getByRole('button', { name: 'Samir Haddad' }).click();
  const first = page.getByText('Are you coming to the night walk?');
  // The first message has to be out of view on the screen, or the check below would pass without
  // any change for print.
  await expect(first).not.toBeInViewport();
  await page.emulateMedia({ media: 'print' });
  // What lies above the top of the document has a negative y and would never get onto paper.
  expect((await first.boundingBox())!.y).toBeGreaterThan(0);
});

test('a long discussion is printed to its last answer, though nobody has seen that', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  // The first post serves as the pattern: the forty new ones take over its fields and replace only
  // id, parent and message.
  const [first] = (await site.control('read', { record: 'forumPosts', where: { id: 1 } })) as [{ created: number }];
  for (let id = 1001; id <= 1040; id++) {
    const message = `<p>Answer <b>${id}</b></p>`;
    await site.control('add', { record: 'forumPosts', values: { ...first, id, parent: 1, message } });
  }
  await openActivity(page, 'Biology', 'Pond diary');
  await page.getByRole('button', { name: 'How to write in our diary' }).click();
  await expect(page.getByText('Answer 1001')).toBeVisible();
  const last = page.getByText('Answer 1040');
  // The last answer must not be in the document yet, or the event would have nothing to add.
  await expect(last).toHaveCount(0);
  // Some browsers print what is there right after this event.
  const printed = await page.evaluate(() => {
    dispatchEvent(new Event('beforeprint'));
    return document.body.textContent;
  });
  expect(printed).toContain('Answer 1040');
  // One b element means that the answer is there once, and that its markup is rendered and not
  // shown as text.
  await expect(last.locator('b')).toHaveCount(1);
});

test('a wide table is printed to its last column', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await page.getByRole('tab', { name: 'Grades' }).click();
  await page.getByRole('button', { name: 'Biology' }).click();
  const last = page.getByRole('columnheader', { name: 'Feedback' });
  await expect(page.getByRole('columnheader', { name: 'Grade', exact: true })).toBeVisible();
  // A sheet of A4. Browsers make the page smaller until all of its width is there.
  await page.emulateMedia({ media: 'print' });
  // At 96 pixels to the inch, 210 by 297 millimetres come to about 794 by 1123 pixels.
  await page.setViewportSize({ width: 794, height: 1123 });
  const { x, width } = (await last.boundingBox())!;
  // The table has to be wider than the sheet, or the next check would have nothing to prove.
  expect(x + width).toBeGreaterThan(794);
  // scrollWidth is a whole number, but a box may end at a fraction: an edge at 900.6 asks for 900
  // only, so rounding alone can't fail the test.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeGreaterThanOrEqual(Math.floor(x + width));
});

test('a package opens page by page, and its links stay in the frame', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Mathematics', 'The rope with twelve knots');
  const content = findPackage(page);
  await expect(content.getByRole('heading', { name: 'A rope with twelve knots' })).toBeVisible();
  await expectAccessible(page);
  await turnPage(page, 'Next');
  await content.getByRole('link', { name: 'Check it with a book.' }).click();
  // Found through the same frame locator as before, the heading shows that the link opened in the
  // package's frame and not in another window.
  await expect(content.getByRole('heading', { name: 'Check the corner' })).toBeVisible();
  await page.getByRole('button', { name: 'Contents' }).last().click();
  await turnPage(page, 'Why it works');
  await expect(content.getByRole('heading', { name: 'Why it works' })).toBeVisible();

  await back(page);
  const course = page.locator('page-core-course-section');
  await expect(course).toBeVisible();
  // Pages visited in a frame can add to the browser's history. One step back has to leave the
  // course all the same, and not turn a page in a package that is closed.
  await page.goBack();
  await expect(course).toHaveCount(0);
});

test('a link counts as viewed once its address is opened', async ({ page, context, site }) => {
  // The route belongs to the context and not to the page, so that it also covers the windows that
  // the app opens.
  await context.route(OUTSIDE, (route) => route.fulfill({ body: 'So many frogs' }));
  const views = () => site.control('read', { record: 'views', where: { function: 'mod_url_log_view' } });
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'The county’s frog count');
  await expect(page.locator('addon-mod-url-index')).toContainText(OUTSIDE);
  await expectAccessible(page);
  // Showing the activity's own page must not count as a view.
  expect(await views()).toHaveLength(0);
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Open the link' }).click();
  await expect(await opened).toHaveURL(OUTSIDE);
  // The report may reach the site after the window has opened, so the count is asked for until it
  // fits.
  await expect.poll(views).toHaveLength(1);

  await back(page);
  const row = page.locator('core-course-module').filter({ hasText: 'frog count' });
  const again = page.waitForEvent('popup');
  // This button opens the address from the course's list, without the activity's page, and has to
  // count as well.
  await row.getByRole('button', { name: 'Open in browser' }).click();
  await expect(await again).toHaveURL(OUTSIDE);
  await expect.poll(views).toHaveLength(2);
});

test('a tool gets fresh launch data each time, and a refusal leaves no empty window', async ({
  page,
  context,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'The water lab');
  const start = page.getByRole('button', { name: 'Start the tool' });
  await expect(start).toBeVisible();
  await expectAccessible(page);
  const seen = [];
  for (let time = 0; time < 2; time++) {
    const opened = page.waitForEvent('popup');
    await start.click();
    // The tool's page lists what it was sent. A nonce is meant for one use, so its row tells one
    // launch from another.
    const nonce = (await opened).getByRole('listitem').filter({ hasText: 'oauth_nonce' });
    seen.push(await nonce.innerText());
    await (await opened).close();
  }
  // A set drops equal values, so two launches with the same data would leave 1.
  expect(new Set(seen).size).toBe(2);

  await site.control('fail', { function: 'mod_lti_get_launch_data', error: 'The lab is being cleaned.' });
  await start.click();
  await dismiss(page, 'The lab is being cleaned.');
  // The loop has closed its own windows, so one that is left here could only come from the refused
  // launch.
  expect(context.pages()).toEqual([page]);
});
