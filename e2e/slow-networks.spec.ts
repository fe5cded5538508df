/*
 * Checks what the app shows while the site answers late or not at all. The tests first let the app
 * load something, then set a delay through `site.control`, and compare what shows with what only a
 * later answer could bring. The order matters: a delay that is set too early would also hold back
 * the first visit, which later steps build on. The test with the drawing holds back a single image
 * by a route of the browser instead.
 */
import type { Locator, Page } from '@playwright/test';
import { TEACHER, openActivity, signIn } from './app';
import { expect, test } from './test';

/** Stored answers count as old then. In milliseconds. */
const AGE = 6 * 60_000;
/**
 * Ten minutes, far beyond the 10 seconds that the steps wait afterwards, so nothing they find can
 * come from a delayed answer.
 */
const NEVER = 600_000;
const LETTER = 'A letter from the pond';
const LENA = 3;

test('what was seen before shows at once on a site that never answers', async ({ page, site }) => {
  const forum = page.locator('addon-mod-forum-index');
  const discussion = page.locator('page-addon-mod-forum-discussion');
  // Runs twice: first without a timeout, where the default of `expect` holds and the answers get
  // stored, then with 10 seconds while the site is silent.
  const read = async (timeout?: number) => {
    await expect(forum.locator('.core-row').first()).toBeVisible({ timeout });
    await forum.locator('.core-row').first().click();
    await expect(discussion.locator('addon-mod-forum-post').first()).toBeVisible({ timeout });
  };
  const follow = async (timeout?: number) => {
    await page.locator('addon-mod-wiki-index:visible').getByRole('link', { name: 'Common frog' }).click({ timeout });
    await expect(page.getByRole('heading', { name: 'What it eats' })).toBeVisible({ timeout });
  };
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Our pond book');
  await follow();
  await goBack(page);
  await goBack(page);
  await page.locator('core-course-module').getByRole('button', { name: 'Pond diary' }).click();
  await read();
  await goBack(page);
  // The discussion has to be gone from the document, or the second `read` could take the posts of
  // the first visit for newly shown ones.
  await expect(discussion).toHaveCount(0);
  await goBack(page);

  // `now` is taken out of `Date` first, since the replacement would otherwise call itself without
  // end. The shifted clock lives only as long as this document, so the test goes on by taps and
  // must not reload the page.
  await page.evaluate((age) => {
    const { now } = Date;
    Date.now = () => now() + age;
  }, AGE);
  await site.control('delay', { milliseconds: NEVER });
  // The browser gives up after 30 seconds.
  await page.locator('core-course-module').getByRole('button', { name: 'Pond diary' }).click();
  // 10 seconds are less than the 30 after which the browser gives up, so the posts must show while
  // the request is still pending and not as a fallback once it has failed.
  await read(10_000);
  await expect(page.getByText('The connection is slow.')).toBeVisible();
  await goBack(page);
  await goBack(page);
  await page.locator('core-course-module').getByRole('button', { name: 'Our pond book' }).click();
  await follow(10_000);
});

test('a form opens with what is known, follows the site until its user writes, and replaces nothing unseen', async ({
  page,
  site,
}) => {
  const read = 'mod_assign_get_submission_status';
  // Saving a submission takes the id of the assignment, which the record of its module holds as
  // `instance`.
  const [{ instance }] = (await site.control('read', { record: 'modules', where: { name: LETTER } })) as {
    instance: number;
  }[];
  // Saves a text as Lena directly on the site, past the app, so that what the app has stored falls
  // behind.
  const write = (text: string) =>
    site.control('act', {
      userid: LENA,
      function: 'mod_assign_save_submission',
      args: {
        assignmentid: instance,
        plugindata: { onlinetext_editor: { text, format: 1 } },
        submissionstatement: true,
      },
    });
  const editor = page.locator('.core-rte-editor');
  const open = () => page.getByRole('button', { name: 'Edit your work' }).click();

  await write('One');
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', LETTER);
  await expect(page.getByText('One', { exact: true })).toBeVisible();
  await write('Two');
  // The answer takes 8 seconds and the next check waits 7 at most, so 'One' can only come from
  // what the app already knew. 'Two' then has to replace it without a tap, as nothing has been
  // typed yet.
  await site.control('delay', { function: read, milliseconds: 8000 });
  await open();
  await expect(editor).toHaveText('One', { timeout: 7000 });
  await expect(editor).toHaveText('Two', { timeout: 7000 });

  await write('Three');
  await goBack(page);
  await open();
  // The site has 'Three' by now, but the form opens with 'Two', the last text the app received.
  // From the moment 'Mine' is typed, a newer answer may no longer change the field.
  await expect(editor).toHaveText('Two', { timeout: 7000 });
  await editor.fill('Mine');
  // Until the newer answer is there.
  await page.waitForTimeout(5000);
  await expect(editor).toHaveText('Mine');
  await site.control('calm', {});
  await page.getByRole('button', { name: 'Save' }).click();
  // The user never saw 'Three', so saving must not overwrite it: both texts show.
  await expect(page.getByText('There is a newer version')).toBeVisible();
  await expect(page.getByText('Three', { exact: true })).toBeVisible();
  await expect(page.getByText('Mine', { exact: true })).toBeVisible();
});

test('a text shows before the drawings in it, and keeps their places', async ({ page, site, context }) => {
  let send = () => {};
  // A promise runs its function at once, so `send` is the real resolver before the route is set
  // up. The request for the drawing then hangs until the test calls `send`.
  const sent = new Promise<void>((resolve) => (send = resolve));
  const body = '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"/>';
  await context.route('http://elsewhere.localhost/pond.svg', async (route) => {
    await sent;
    // The drawing comes from another host than the app, and without this header a request in CORS
    // mode would be refused.
    await route.fulfill({ contentType: 'image/svg+xml', headers: { 'access-control-allow-origin': '*' }, body });
  });
  const drawing = '<img src="http://elsewhere.localhost/pond.svg" alt="Pond" width="200" height="100">';
  await site.control('write', { record: 'forumPosts', id: 1, values: { message: `${drawing}<p>Reeds</p>` } });
  await page.goto('/');
  await signIn(page, TEACHER);
  await openActivity(page, 'Biology', 'Pond diary');
  await page.locator('addon-mod-forum-index .core-row').first().click();
  const text = page.locator('addon-mod-forum-post core-format-text').filter({ hasText: 'Reeds' });
  await expect(text).toHaveCSS('opacity', '1');
  // Measured while the drawing is still held back. More than 100 pixels means that its height of
  // 100 is already reserved besides the paragraph. Once the image has its natural width of 200,
  // the height must be exactly the same, so nothing has moved.
  const { height } = (await text.boundingBox())!;
  expect(height).toBeGreaterThan(100);
  send();
  await expect(text.getByAltText('Pond')).toHaveJSProperty('naturalWidth', 200);
  expect((await text.boundingBox())!.height).toBe(height);
});

test('of two groups that are chosen while the site takes long, the last one shows', async ({ page, site }) => {
  const list = page.getByRole('combobox', { name: 'Group' });
  const chosen = list.locator('option:checked');
  const choose = async (first: string, last: string, shown: string) => {
    // The groups have to be in the list before the delay starts, or loading them could be held up
    // as well.
    await expect(list).toContainText(last);
    await site.control('delay', { milliseconds: 700 });
    await list.selectOption(first);
    await list.selectOption(last);
    await expect(chosen).toHaveText(last);
    // The answers for the first one do not come later.
    await page.waitForTimeout(1000);
    await site.control('calm', {});
    await expect(chosen).toHaveText(last);
    await expect(page.locator('ion-content:visible').last()).toContainText(shown);
  };
  /** The page before may have a list of groups, too. */
  const follow = async (way: Locator) => {
    // `list` is found by its role, which leaves out hidden elements. Once the way itself is
    // hidden, the list of the page before no longer counts as a second match, which Playwright
    // would refuse to act on.
    await way.click();
    await expect(way).toBeHidden();
  };
  const open = (name: string) => follow(page.getByRole('button', { name }));
  await page.goto('/');
  await signIn(page, TEACHER);

  await openActivity(page, 'Biology', 'Half a year at the pond');
  // The label and its number 2 follow each other without a space in the text of the page.
  await choose('North bank', 'All participants', 'Responses2');
  await open('Responses');
  await choose('North bank', 'South bank', 'Samir Haddad');
  await goBack(page);
  await open('Who has not answered');
  await choose('North bank', 'South bank', 'Have not answered (0)');
  await goBack(page);
  await goBack(page);

  await open('Which way around the pond?');
  await page.getByRole('tab', { name: 'Reports' }).click();
  await choose('North bank', 'South bank', 'Samir Haddad');
  await goBack(page);

  await open('Nest boxes');
  await choose('South bank', 'North bank', 'Box 1, old oak');
  await follow(page.getByRole('link', { name: 'Show the whole entry' }).first());
  await choose('South bank', 'North bank', 'Box 1, old oak');
  await goBack(page);
  await goBack(page);
  await goBack(page);

  await openActivity(page, 'Weather', 'The storm, told by eleven');
  await choose('The roof', 'The orchard', 'Under the apple tree');
});

async function goBack(page: Page): Promise<void> {
  // Without `exact`, any button whose name merely contains "back" would match, too.
  await page.getByRole('button', { name: 'Back', exact: true }).click();
}
