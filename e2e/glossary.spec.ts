/*
 * Drives a glossary in the browser, once as a learner and once as a teacher. The learner's test
 * first waits for the offline copy, then writes an entry without a network, changes it while it
 * still waits to be sent, and checks after reconnecting that a search finds a single entry. The
 * teacher's test goes from a waiting entry to a second page, approves it there and expects the
 * first page to notice. Both tests change the site they run against.
 */
import type { Page } from '@playwright/test';
import { TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

async function search(page: Page, text: string): Promise<void> {
  await page.getByRole('button', { name: 'Browse entries' }).click();
  await page.getByRole('radio', { name: 'Search' }).click();
  await page.getByPlaceholder('Search the glossary').fill(text);
  await page.getByPlaceholder('Search the glossary').press('Enter');
}

async function attach(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Add a file' }).click();
  // The wait is set up before the click, without awaiting it. If it began after the click, the
  // event could already have fired and the wait would time out.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name, mimeType: 'text/plain', buffer: Buffer.from('Grey.') }]);
}

test('a word is looked up, and a new one that is written and changed without a network is one entry @offline', async ({
  page,
  context,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const waiting = page.getByRole('heading', { name: 'Waiting to be sent' });
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'Words of the pond');
  await expect(page.getByRole('heading', { name: 'A', exact: true })).toBeVisible();
  await expectAccessible(page);
  // Scrolling to the last row can bring in further rows, so what counts as last changes. The block
  // repeats until the word shows, and the timeout of 100 ms keeps each failed round short.
  await expect(async () => {
    await page.locator('.core-split-row').last().scrollIntoViewIfNeeded();
    await expect(button('Zooplankton')).toBeVisible({ timeout: 100 });
  }).toPass();

  await context.setOffline(true);
  await button('Add an entry').click();
  await page.getByLabel('Word', { exact: true }).fill('Fog');
  await page.locator('[contenteditable="true"]').fill('A cloud that is tired.');
  await page.getByLabel('Water').check();
  await page.getByLabel('Other names').fill('Mist');
  await attach(page, 'fog.txt');
  await expectAccessible(page);
  await button('Save').click();
  await expect(waiting).toBeVisible();
  // There is no network at this point, so both the page and the unsent entry with its file have to
  // come from what the browser has kept.
  await page.reload();
  await button('Fog').click();
  await expect(page.getByText('fog.txt')).toBeVisible();
  await expect(page.getByLabel('Water')).toBeChecked();
  await page.getByLabel('Word', { exact: true }).fill('Fog bank');
  await button('Save').click();
  await expect(button('Fog bank')).toBeVisible();
  await context.setOffline(false);
  await expect(waiting).toBeHidden();

  // On a wide screen the entry shows beside the list.
  await page.setViewportSize({ width: 1280, height: 800 });
  // The word "mist" is not in the title "Fog bank". It was typed under "Other names", so a hit
  // shows that this field was sent and is searched too.
  await search(page, 'mist');
  await expect(button('Algae')).toBeHidden();
  // An array makes the check cover the whole list: exactly one row with this text. A leftover
  // "Fog" beside "Fog bank" would fail here.
  await expect(page.locator('.core-split-row')).toHaveText(['Fog bank']);
  await button('Fog bank').click();
  await expect(page.getByText('fog.txt')).toBeVisible();
  await expectAccessible(page);
  await button('Add an entry').click();
  await page.getByLabel('Word', { exact: true }).fill('Drizzle');
  await page.locator('[contenteditable="true"]').fill('More like a mist.');
  await button('Save').click();
  // The search for "mist" still holds after saving. "Drizzle" belongs in the result because its
  // definition contains the word, and it comes before "Fog bank".
  await expect(page.locator('.core-split-row')).toHaveText(['Drizzle', 'Fog bank']);
  await expect(page.getByText('Choose something from the list')).toBeVisible();
  await page.getByPlaceholder('Search the glossary').fill('');
  await expect(button('Algae')).toBeVisible();
});

test('a teacher gets from a word that waits to where she approves it', async ({ page }) => {
  await page.goto('/');
  await signIn(page, TEACHER);
  await openActivity(page, 'English', 'Words we had to look up');
  await page.getByRole('button', { name: 'Brackish' }).click();
  const waiting = page.getByText('This entry waits for a teacher to approve it.');
  await expect(waiting).toBeVisible();
  await expectAccessible(page);
  // As with the file chooser, the wait for the new page must exist before the click that opens it.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Approve' }).click();
  const site = await opened;
  await site.getByRole('link', { name: 'Approve' }).click();
  await expect(site.getByRole('link', { name: 'Approve' })).toBeHidden();
  await site.close();
  // This is the first page again. It has to drop the notice without a reload or a click from the
  // test.
  await expect(waiting).toBeHidden();
});
