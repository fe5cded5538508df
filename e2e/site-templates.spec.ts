/*
 * Fills in the form of a gallery page and checks that the title becomes the last row, that a
 * button in the page header then brings it to the front, and that a part which cannot be shown
 * leaves the rest of the page standing.
 */
import { expect, expectAccessible, test } from './test';

test('a template of the site works with the parts of the app', async ({ page, problems }) => {
  await page.goto('/gallery/site-templates');
  const rows = page.locator('core-compile-html ion-item');
  await expect(rows).toHaveText([/Emma\s*1 MB\s*read/, /Ulysses\s*512/]);
  await page.getByLabel('Title').fill('Middlemarch');
  await page.getByRole('button', { name: 'Add Middlemarch' }).click();
  await expect(rows.last()).toContainText('Middlemarch');
  await page.locator('core-page-header').getByRole('button', { name: 'Turn 3 around' }).click();
  await expect(rows.first()).toContainText('Middlemarch');

  await expect(page.getByRole('alert')).toHaveText("This part of the page can't be shown.");
  await expect(page.getByText('The page goes on.')).toBeVisible();
  await expectAccessible(page);
  // The problems fixture fails a test that leaves anything in the set, so the one expected message
  // is counted and then taken out.
  const fault = [...problems].filter((problem) => problem.includes('unknown'));
  expect(fault).toHaveLength(1);
  problems.delete(fault[0]);
});
