/*
 * Reads a database activity as a learner: the layout that the site gives its entries, the search
 * with its filters, and the whole activity without a network. The first half runs online and puts
 * the list back to all entries; then the activity is downloaded and the page reloaded offline, so
 * that the rest depends on what the device holds.
 */
import { LEARNER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const FINDS = 'Our finds';

test('entries show as their site lays them out, are searched, and are there without a network @offline', async ({
  page,
  context,
}) => {
  const list = page.locator('addon-mod-data-index');
  const entry = page.locator('page-addon-mod-data-entry');
  const search = page.locator('page-addon-mod-data-search');
  const openSearch = () => page.getByRole('button', { name: 'Search', exact: true }).click();
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', FINDS);
  // A page of the list holds 25 entries. The second page has the remaining 4, which makes 29 in
  // all.
  await expect(list.getByRole('heading', { level: 3 })).toHaveCount(25);
  await expectAccessible(page);

  // The style sheet reaches its entries, with its pictures, and nothing else.
  const finds = list.locator('.finds');
  await expect(finds).toHaveCSS('background-image', /^url\("(blob|http)/);
  // The id is matched by its end, so anything put in front of it does not matter.
  await expect(finds.locator('[id$="find"]').first()).toHaveCSS('border-top-left-radius', '8px');

  await openSearch();
  await search.getByRole('tab', { name: 'Advanced search' }).click();
  await search.getByRole('combobox', { name: 'Kind' }).selectOption('Bird');
  await search.getByRole('checkbox', { name: 'Hunting' }).check();
  await search.getByLabel('Sort by').first().selectOption('Name');
  await search.getByRole('radio', { name: 'Ascending' }).check();
  await expectAccessible(page);
  await search.getByRole('button', { name: 'Search', exact: true }).click();
  // The list fixes number and order: exactly these two, ascending by name.
  await expect(list.getByRole('heading', { level: 3 })).toHaveText(['Grey heron', 'Kingfisher']);
  await openSearch();
  await expect(search.getByRole('combobox', { name: 'Kind' })).toHaveValue('Bird');
  await expect(search.getByRole('checkbox', { name: 'Hunting' })).toBeChecked();
  // Changed but not searched for: closing must leave the old result standing, with both birds that
  // hunt.
  await search.getByRole('checkbox', { name: 'Hunting' }).uncheck();
  await search.getByRole('button', { name: 'Close' }).click();
  await expect(list.getByRole('heading', { level: 3 })).toHaveText(['Grey heron', 'Kingfisher']);
  await list.getByRole('button', { name: 'Show all entries' }).click();
  await expect(list.getByRole('heading', { level: 3 })).toHaveCount(25);

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Download', exact: true }).click();
  // The menu stays open while the download runs, so its disappearance marks the end. It is opened
  // again to see that the entry has changed.
  await expect(page.locator('ion-popover')).toHaveCount(0, { timeout: 60_000 });
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByRole('button', { name: 'Download again' })).toBeVisible();
  await page.keyboard.press('Escape');
  await context.setOffline(true);
  await page.reload();
  await list.getByRole('button', { name: 'Comments (4)' }).click();
  await expect(page.locator('page-core-comments-viewer')).toContainText('I counted four of them this morning!');
  await page.getByRole('button', { name: 'Back' }).last().click();
  await list.getByRole('button', { name: 'Next' }).click();
  await expect(list.getByRole('heading', { level: 3 })).toHaveCount(4);
  await list.getByRole('link', { name: 'Show the whole entry' }).first().click();
  await expect(entry.getByRole('heading', { name: 'Swan mussel' })).toBeVisible();
  await expectAccessible(page);
  // The mussel is the first entry of the second page, so this step has to cross over to the first
  // page.
  await entry.getByRole('button', { name: 'Previous' }).click();
  await expect(entry.getByRole('heading', { name: 'Natterjack toad' })).toBeVisible();
  // A width of 320 shows that the drawing itself was downloaded; a picture that failed to load
  // would have 0.
  await expect(entry.getByRole('img', { name: 'A drawing: Natterjack toad' })).toHaveJSProperty('naturalWidth', 320);
  await expect(entry).not.toContainText(LEARNER.name);
});
