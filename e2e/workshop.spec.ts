import { LEARNER, TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const POEM = 'A poem for the pond';

test('an author hands in without a network, changes the text after a restart, and follows the phases @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  const workshop = page.locator('addon-mod-workshop-index');
  const title = page.getByLabel('Title');
  const save = page.getByRole('button', { name: 'Save' });
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', POEM);
  await expect(workshop).toContainText("You haven't handed in anything yet.");

  await context.setOffline(true);
  await workshop.getByRole('button', { name: 'Hand in your work' }).last().click();
  await title.fill('The newt');
  await page.getByRole('textbox', { name: 'Your text' }).fill('It folds each egg into a leaf.');
  await page.getByRole('button', { name: 'Add a file' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name: 'Leaf.txt', mimeType: 'text/plain', buffer: Buffer.from('Eleven eggs') }]);
  await expectAccessible(page);
  await save.click();
  await expect(workshop).toContainText('Not sent yet');
  await page.reload();
  await workshop.getByRole('button', { name: 'Change your work' }).click();
  await expect(title).toHaveValue('The newt');
  await expect(page.getByText('Leaf.txt').last()).toBeVisible();
  await title.fill('The patient newt');
  await save.click();
  await expect(workshop).toContainText('The patient newt');
  await context.setOffline(false);
  await expect(workshop).not.toContainText('Not sent yet');

  const other = await browser.newPage({ baseURL });
  await other.goto('/');
  await signIn(other, TEACHER);
  await openActivity(other, 'Biology', POEM);
  const teachers = other.locator('addon-mod-workshop-index');
  await expect(teachers.getByRole('button', { name: 'The patient newt' })).toContainText(LEARNER.name);
  await teachers.getByRole('button', { name: 'The patient newt' }).click();
  await expect(other.getByRole('button', { name: 'Leaf.txt' })).toBeVisible();
  await other.getByRole('button', { name: 'Back' }).click();
  await teachers.getByRole('button', { name: 'Handing in' }).click();
  await other.getByRole('button', { name: 'Assessing each other' }).click();
  const [site] = await Promise.all([
    other.waitForEvent('popup'),
    teachers.getByRole('button', { name: 'Let everybody assess' }).click(),
  ]);
  await expect(site.getByText('This workshop is at “Assessing each other” now.')).toBeVisible();
  await site.close();
  await expect(teachers.getByRole('button', { name: 'Assessing each other' })).toContainText('Now');
  await other.close();

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(workshop.getByRole('button', { name: 'The heron waits' })).toContainText('To assess');
});
