import type { Page } from '@playwright/test';
import { dismiss, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const UNSENT = 'Not sent yet';
const LETTER = 'A letter from the pond';
const LENA = 3;

async function attach(page: Page, name: string, text: string): Promise<void> {
  await page.getByRole('button', { name: 'Add a file' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name, mimeType: 'text/plain', buffer: Buffer.from(text) }]);
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  // It is copied first.
  await expect(page.getByText(name).first()).toBeVisible();
}

test('a learner hands in a text and two files, in and out of the network @main @offline', async ({
  page,
  context,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', LETTER);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Add your work' }).click();
  await expect(page.getByText('0 / 150 words')).toBeVisible();
  await expectAccessible(page);

  await context.setOffline(true);
  await page.getByRole('textbox', { name: 'Text' }).fill('Dear family, the water is warm.');
  await expect(page.getByText('6 / 150 words')).toBeVisible();
  await attach(page, 'larva.txt', 'A larva.');
  await attach(page, 'pond.txt', 'A pond.');
  await expect(page.getByRole('button', { name: 'Add a file' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Back' }).click();
  await dismiss(page, /will be lost/, 'Stay');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText(UNSENT)).toBeVisible();
  await expect(page.getByText('Words: 6')).toBeVisible();
  await page.reload();
  await expect(page.getByText('pond.txt')).toBeVisible();
  await expectAccessible(page);

  // One file takes the place of another. After a reload the form is the only page.
  await page.getByRole('button', { name: 'Edit your work' }).click();
  await expect(page.getByText('6 / 150 words')).toBeVisible();
  await page.reload();
  const pond = page.locator('core-file').filter({ hasText: 'pond.txt' });
  await pond.getByRole('button', { name: 'Delete' }).click();
  await dismiss(page, /pond\.txt/, 'Delete');
  await attach(page, 'lily.txt', 'A lily.');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText(UNSENT)).toBeVisible();

  await context.setOffline(false);
  await expect(page.getByText('Draft')).toBeVisible();
  await expect(page.getByText(UNSENT)).toHaveCount(0);
  const files = (await site.control('read', { record: 'files', where: { area: 'submission_files' } })) as {
    filename: string;
  }[];
  expect(files.map(({ filename }) => filename).slice(-2)).toEqual(['larva.txt', 'lily.txt']);

  // The page reads the work again after each try.
  await site.control('delay', { function: 'mod_assign_get_submission_status', milliseconds: 700 });
  await page.getByRole('button', { name: 'Hand in' }).click();
  await dismiss(page, /accept the statement/);
  await page.getByRole('checkbox').check();
  await page.waitForTimeout(1000);
  await page.getByRole('button', { name: 'Hand in' }).click();
  await dismiss(page, /Hand in your work now/, 'Hand in');
  await expect(page.locator('addon-mod-assign-submission').getByText('Handed in', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Edit your work' })).toHaveCount(0);
});

test('what another device has written stands beside the user’s own words, and the user keeps one', async ({
  page,
  context,
  site,
}) => {
  const [{ instance }] = (await site.control('read', { record: 'modules', where: { name: LETTER } })) as {
    instance: number;
  }[];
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

  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', LETTER);
  await page.getByRole('button', { name: 'Add your work' }).click();
  await attach(page, 'larva.txt', 'A larva.');
  await editor.fill('Typed on the phone');
  await write('Saved on the computer');
  await page.reload();
  await expect(editor).toHaveText('Saved on the computer');
  await expect(page.getByText('Typed on the phone')).toBeVisible();
  await expectAccessible(page);
  await editor.fill('Begun without a look at that');
  await page.getByRole('button', { name: 'Use what I wrote' }).click();
  await expect(editor).toHaveText('Typed on the phone');
  await expect(page.getByText('Begun without a look at that')).toBeVisible();
  await page.getByRole('button', { name: 'Discard' }).click();
  await dismiss(page, 'Are you sure?', 'Discard');
  await expect(page.getByText('Begun without a look at that')).toHaveCount(0);
  await page.getByRole('button', { name: 'Save' }).click();
  await dismiss(page, /Upload now/, 'Upload');
  await expect(page.getByText('larva.txt')).toBeVisible();

  await context.setOffline(true);
  await page.getByRole('button', { name: 'Edit your work' }).click();
  await editor.fill('Changed on the bus');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText(UNSENT)).toBeVisible();
  await write('Changed on the computer');
  await context.setOffline(false);
  await expect(page.getByText('Changed on the computer')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Edit your work' })).toHaveCount(0);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Keep mine' }).click();
  // Until it has arrived it shows above the work, too.
  await expect(page.getByRole('button', { name: 'Keep mine' })).toHaveCount(0);
  await expect(page.getByText('Changed on the computer')).toHaveCount(0);
  await expect(page.getByText('Changed on the bus')).toHaveCount(1);
  await expect(page.getByRole('button', { name: 'Edit your work' })).toBeVisible();
});

test('a draft is handed in as it stands where each save hands in', async ({ page, site }) => {
  const name = 'A page that stayed with you';
  const [{ instance }] = (await site.control('read', { record: 'modules', where: { name } })) as { instance: number }[];
  const readWork = async () => {
    const found = await site.control('read', { record: 'assignmentSubmissions', where: { instance, userid: LENA } });
    return (found as { id: number; status: string; texts: object }[])[0];
  };
  const { id, texts } = await readWork();
  await site.control('write', { record: 'assignmentSubmissions', id, values: { status: 'draft', submitters: [] } });

  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'English', name);
  await page.getByRole('button', { name: 'Edit your work' }).click();
  await expect(page.locator('.core-rte-editor')).toContainText('lighthouse');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('addon-mod-assign-submission').getByText('Handed in', { exact: true })).toBeVisible();
  await expect(page.getByText('Half a page.pdf')).toBeVisible();
  expect(await readWork()).toMatchObject({ status: 'submitted', texts });
});

test('grade and feedback stand beside the work', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'English', 'A page that stayed with you');
  await page.getByRole('tab', { name: 'Grade', exact: true }).click();
  await expect(page.getByText('Wonderful')).toBeVisible();
  await expect(page.getByText('More lighthouses.pdf')).toBeVisible();
  await expectAccessible(page);
});
