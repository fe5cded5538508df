/*
 * Walks through the file lists of a learner: uploads one file, enters a folder, changes to the
 * files of the site and returns to the private ones without a network. The later steps build on
 * the earlier ones, as the uploaded file has to show up again at the end.
 */
import { signIn } from './app';
import { expect, expectAccessible, test } from './test';

test('files lie on the site, folder by folder, and one more joins them', async ({ page, context }) => {
  await page.goto('/');
  await signIn(page);
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Files', exact: true }).click();
  // The page before can stay in the document when a folder opens, so last() means the list on top.
  const list = page.locator('page-addon-files-list').last();
  await expect(list).toContainText('Pond in April.svg');
  const entries = list.locator('core-file, button:has(img[src*="folder"])');
  // Each file or folder carries one heading with the name of its place, so both counts agree.
  await expect(list.getByRole('heading', { name: 'My files' })).toHaveCount(await entries.count());
  await expectAccessible(page);

  // Kept to compare after the upload: the note on used space has to change with the 40,000 bytes.
  const used = await list.locator('core-note').textContent();
  // Has to wait before the click that opens the chooser.
  const chooser = page.waitForEvent('filechooser');
  await list.getByRole('button', { name: 'Upload a file' }).click();
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles({ name: 'Newt.txt', mimeType: 'text/plain', buffer: Buffer.alloc(40_000, 'newt ') });
  await expect(list).toContainText('Newt.txt');
  await expect(list.locator('core-note')).not.toHaveText(used!);

  await list.getByRole('button', { name: 'Drawings' }).click();
  await expect(list).toContainText('Iris.svg');
  await expect(list.getByRole('button', { name: 'Upload a file' })).toHaveCount(0);
  await page.goBack();
  await list.getByRole('combobox').selectOption('Files of the site');
  await expect(list).toContainText('Timetable.txt');
  await expect(list.locator('core-note')).toHaveCount(0);
  await context.setOffline(true);
  await list.getByRole('combobox').selectOption('My private files');
  // Offline, the list has to come from the device and already include the upload.
  await expect(list).toContainText('Newt.txt');
});
