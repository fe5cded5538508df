import type { Page } from '@playwright/test';
import {
  LEARNER,
  TEACHER,
  connect,
  dismiss,
  expectMainMenu,
  storeTwoAccounts,
  typeCredentials,
  waitForServiceWorker,
} from './app';
import { expect, expectAccessible, test } from './test';

/** Sends the files as the system does when the user shares them with the installed app. */
async function share(page: Page, files: Readonly<Record<string, string>>): Promise<void> {
  await waitForServiceWorker(page);
  await page.evaluate((files) => {
    const form = Object.assign(document.createElement('form'), { method: 'post', enctype: 'multipart/form-data' });
    form.action = '/share';
    const data = new DataTransfer();
    Object.entries(files).forEach(([name, text]) => data.items.add(new File([text], name)));
    form.append(Object.assign(document.createElement('input'), { type: 'file', name: 'files', files: data.files }));
    document.body.append(form);
    form.submit();
  }, files);
}

const STORED = 'The file is in your shared files';

/** The message about the next file may come before this one has closed. */
async function confirmStored(page: Page): Promise<void> {
  const message = page.locator('ion-alert').filter({ hasText: STORED }).last();
  const id = await message.getAttribute('id');
  await message.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator(`#${id}`)).toHaveCount(0);
}

const fileRow = (page: Page, name: string) => page.locator('core-local-file').filter({ hasText: name });

test('a file from another app waits for the first account, and is managed and picked there', async ({ page }) => {
  await page.goto('/');
  await share(page, { 'Pond report.txt': 'Three frogs' });
  await dismiss(page, 'The file you shared waits');
  await connect(page);
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  await confirmStored(page);

  await share(page, { 'Pond report.txt': 'Five frogs', '../notes.txt': 'Ribbit', 'song.mp3': 'la' });
  await dismiss(page, 'Replace it, or store the new one as “Pond report(1).txt”?', 'Replace');
  for (let stored = 0; stored < 3; stored++) {
    await confirmStored(page);
  }
  await expectMainMenu(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'Shared files' }).click();
  await expect(page.locator('core-local-file')).toHaveCount(3);
  await expectAccessible(page);
  await fileRow(page, 'notes.txt').getByRole('button', { name: 'Delete' }).click();
  await dismiss(page, 'Delete “notes.txt”?', 'Delete');
  await fileRow(page, 'Pond report').getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'File name' }).fill('Frogs of 24/12');
  await page.getByRole('textbox', { name: 'File name' }).press('Enter');
  const opened = page.waitForEvent('popup');
  await fileRow(page, 'Frogs of 24_12.txt').getByRole('heading').click();
  await expect((await opened).getByText('Five frogs')).toBeVisible();

  await page.goto('/gallery/files');
  const form = page.getByRole('region', { name: 'A form with files' });
  await form.getByRole('button', { name: 'Add a file' }).click();
  await page.getByRole('button', { name: 'Choose a received file' }).click();
  const list = page.locator('page-core-shared-files-list');
  // The form takes no songs.
  await expect(list.locator('core-local-file')).toHaveCount(1);
  await expectAccessible(page);
  await list.getByText('Frogs of 24_12.txt').click();
  await expect(form.getByText('Frogs of 24_12.txt')).toBeVisible();
});

test('while nobody is signed in, the user chooses the account that gets a file', async ({ page, site }) => {
  await page.goto('/');
  await storeTwoAccounts(page, site);
  await share(page, { 'One.txt': '1', 'Two.txt': '2' });
  const choice = page.locator('page-core-shared-files-choose-site');
  await expect(choice.getByText('One.txt')).toBeVisible();
  await expectAccessible(page);
  await choice.getByRole('button', { name: TEACHER.name }).click();
  await confirmStored(page);

  // Who leaves without a choice is asked at the next start.
  await expect(choice.getByText('Two.txt')).toBeVisible();
  await choice.getByRole('button', { name: 'Back' }).last().click();
  await expect(choice).toBeHidden();
  await page.reload();
  await expect(choice.getByText('Two.txt')).toBeVisible();
  await choice.getByRole('button', { name: TEACHER.name }).click();
  await confirmStored(page);
  await expect(page.getByRole('button', { name: 'Add' })).toBeVisible();
});
