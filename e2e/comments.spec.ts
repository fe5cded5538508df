/*
 * Checks the number of comments on a gallery page and the list that opens from it. The test data
 * is changed directly on the site, behind the back of the app, so new content shows only after the
 * app asks again. The first test covers order, renewal and failure, the second a talk too long to
 * be drawn at once.
 */
import { pullToRefresh, signIn } from './app';
import { expect, expectAccessible, test } from './test';

test('comments are counted, listed newest first and renewed by a pull', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await page.goto('/gallery/comments');
  await expect(page.getByText('Comments (0)')).toBeVisible();
  await expect(page.getByText("Comments can't be shown right now.")).toBeVisible();
  await page.getByRole('button', { name: 'Comments (4)' }).click();

  const viewer = page.locator('page-core-comments-viewer');
  await expect(viewer.getByRole('heading', { level: 2 })).toHaveText([
    'Chloe Martin',
    'Marta Lindqvist',
    'Samir Haddad',
    'Lena Hoffmann',
  ]);
  await expect(viewer.locator('article').first()).toContainText('I counted four of them this morning!');
  await expectAccessible(page);

  await site.control('write', { record: 'comments', id: 4, values: { text: '<p>Five by now!</p>' } });
  await pullToRefresh(page);
  await expect(viewer.getByText('Five by now!')).toBeVisible();

  await site.control('fail', { function: 'core_comment_get_comments', error: 'The comments are closed.', times: 4 });
  await pullToRefresh(page);
  await expect(page.getByRole('alertdialog')).toContainText('The comments are closed.');
  // A renewal that fails must leave the comments from the last good one in place.
  await expect(viewer.getByText('Five by now!')).toBeVisible();
});

test('a long talk is counted without reading it, and shows its newest comment before all are drawn', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  const [first] = (await site.control('read', { record: 'comments', where: { id: 1 } })) as { timecreated: number }[];
  for (let number = 1; number <= 100; number++) {
    // Each comment is a day (86,400 seconds) younger than the one before, which makes Day 100 the
    // newest. With the four that exist there are 104.
    const timecreated = first.timecreated + number * 86_400;
    const values = { ...first, id: 100 + number, text: `<p>Day ${number}</p>`, timecreated };
    await site.control('add', { record: 'comments', values });
  }
  await page.goto('/gallery/comments');
  const count = page.getByRole('button', { name: 'Comments (104)' });
  await expect(count).toBeVisible();
  const calls = (await site.control('calls', { function: 'core_comment_get_comments' })) as unknown[];
  // Pages are numbered from 0, so a request for page 1 would mean that the app read on just to
  // count.
  expect(JSON.stringify(calls)).not.toContain('"page":1');
  await count.click();
  const comments = page.locator('page-core-comments-viewer article');
  await expect(comments.first()).toContainText('Day 100');
  expect(await comments.count()).toBeLessThan(104);
  // One scroll may bring only some of the rest. The short timeout makes a failed check scroll
  // again soon instead of waiting in place.
  await expect(async () => {
    await comments.last().scrollIntoViewIfNeeded();
    await expect(comments).toHaveCount(104, { timeout: 100 });
  }).toPass();
});
