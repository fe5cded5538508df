/*
 * Adds and removes a bottom tab around a half-filled form: a value typed in one tab outlives the
 * removal of another, while the removed tab starts afresh when it returns.
 */
import { expect, test } from './test';

test('tabs keep their pages while others show, come and go', async ({ page }) => {
  await page.goto('/gallery/bottom-tabs');
  const tab = (name: string) => page.getByRole('tab', { name });
  await page.getByLabel('Feedback').fill('Not done yet');
  await tab('Messages').click();
  await page.getByText('Amina Diallo').click();
  await expect(page.getByRole('heading', { name: 'Amina Diallo', level: 2 })).toBeVisible();

  await page.getByRole('button', { name: 'Remove messages' }).click();
  await expect(tab('Messages')).toHaveCount(0);
  // Messages was the selected tab, so its removal has to move the selection.
  await expect(tab('More')).toHaveAttribute('aria-selected', 'true');
  await tab('Work').click();
  await expect(page.getByLabel('Feedback')).toHaveValue('Not done yet');

  await page.getByRole('button', { name: 'Add messages' }).click();
  await tab('Messages').click();
  await expect(page.getByText('Amina Diallo')).toBeVisible();
  // The page opened inside Messages went with the tab.
  await expect(page.getByRole('heading', { name: 'Amina Diallo', level: 2 })).toHaveCount(0);
});
