import { openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

test('a reviewer assesses on the bus, and the site has it afterwards @offline', async ({ page, context }) => {
  const workshop = page.locator('addon-mod-workshop-index');
  const row = workshop.getByRole('button', { name: 'Three buckets and a bridge' });
  const save = page.getByRole('button', { name: 'Save' });
  const grades = page.getByRole('combobox', { name: 'Grade' });
  const feedback = page.getByRole('textbox', { name: 'Feedback for the author' });
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'A pond of one square metre');
  await expect(row).toContainText('Not assessed');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Download', exact: true }).click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByRole('button', { name: 'Download again' })).toBeVisible();
  await page.keyboard.press('Escape');

  await context.setOffline(true);
  await row.click();
  await save.click();
  await expect(page.getByText('Choose a grade.')).toHaveCount(3);
  await expect(page.getByText('Write something to the author.')).toBeVisible();
  await expectAccessible(page);
  await grades.nth(0).selectOption('0');
  await grades.nth(1).selectOption('5');
  await page.getByRole('textbox', { name: 'Comment' }).nth(1).fill('Snails < lilies');
  // What was typed outlives the app.
  await expect(page.getByText('Choose a grade.')).toHaveCount(1);
  await page.reload();
  await expect(grades.nth(0)).toHaveValue('0');
  await expect(page.getByRole('textbox', { name: 'Comment' }).nth(1)).toHaveValue('Snails < lilies');
  await grades.nth(2).selectOption('On Saturday');
  await feedback.fill('I would add a fourth bucket.');
  await page.getByRole('button', { name: 'Add a file' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name: 'Sketch.txt', mimeType: 'text/plain', buffer: Buffer.from('U U U U') }]);
  await save.click();
  await expect(row).toContainText('Not sent yet');

  await context.setOffline(false);
  await expect(row).toContainText('Assessed');
  await row.click();
  await expect(grades.nth(2)).toHaveValue('3');
  await expect(feedback).toHaveText('I would add a fourth bucket.');
  await expect(page.getByRole('button', { name: 'Sketch.txt' })).toBeVisible();
});
