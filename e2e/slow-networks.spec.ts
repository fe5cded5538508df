import type { Page } from '@playwright/test';
import { openActivity, signIn } from './app';
import { expect, test } from './test';

/** Stored answers count as old then. In milliseconds. */
const AGE = 6 * 60_000;
const NEVER = 600_000;

test('what was seen before shows at once on a site that never answers', async ({ page, site }) => {
  const forum = page.locator('addon-mod-forum-index');
  const discussion = page.locator('page-addon-mod-forum-discussion');
  const read = async (timeout?: number) => {
    await expect(forum.locator('.core-row').first()).toBeVisible({ timeout });
    await forum.locator('.core-row').first().click();
    await expect(discussion.locator('addon-mod-forum-post').first()).toBeVisible({ timeout });
  };
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Pond diary');
  await read();
  await goBack(page);
  await expect(discussion).toHaveCount(0);
  await goBack(page);

  await page.evaluate((age) => {
    const { now } = Date;
    Date.now = () => now() + age;
  }, AGE);
  await site.control('delay', { milliseconds: NEVER });
  // The browser gives up after 30 seconds.
  await page.locator('core-course-module').getByRole('button', { name: 'Pond diary' }).click();
  await read(10_000);
  await expect(page.getByText('The connection is slow.')).toBeVisible();
});

async function goBack(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Back', exact: true }).click();
}
