/*
 * Checks that going back in the browser's history closes what lies on top before it leaves a page.
 * Both tests call history.back() inside the page, as the browser's button would, and wait for its
 * effect before they go on.
 */
import { LEARNER, connect, signIn, typeCredentials } from './app';
import { expect, test } from './test';

test("the browser's back button closes a dialog, then goes a page back, then leaves the app", async ({ page }) => {
  // Puts a known entry below the app in the history, on which the last step back has to land.
  await page.goto('about:blank');
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, LEARNER.username, 'wrong');
  await expect(page.getByRole('alertdialog')).toBeVisible();

  await page.evaluate(() => history.back());
  await expect(page.getByRole('alertdialog')).toBeHidden();
  await expect(page.getByLabel('Username')).toBeVisible();

  await page.evaluate(() => history.back());
  await expect(page.getByLabel('Username')).toBeHidden();
  await signIn(page);

  await page.evaluate(() => history.back());
  await expect(page).toHaveURL('about:blank');
});

test('a modal closes with the back button', async ({ page, site }) => {
  await site.control('maintenance', { on: true });
  await page.goto('/');
  await connect(page);
  await expect(page.getByRole('dialog', { name: 'Error' })).toBeVisible();
  await page.evaluate(() => history.back());
  await expect(page.getByRole('dialog', { name: 'Error' })).toBeHidden();
});
