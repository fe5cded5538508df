/*
 * A learner fills in a form of several pages while the network goes off and comes back, and a
 * teacher then reads the result in a second browser page. The locators at the top look their
 * element up anew at each use, so they outlive the reload and the change from one form page to the
 * next. The order of steps matters: the offline copy has to be there before the network is cut,
 * and the answers have to be handed in before the teacher opens the analysis.
 */
import { LEARNER, TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const FORM = 'Half a year at the pond';

test('a form goes on without a network, and a teacher reads what was answered @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  const form = page.locator('page-addon-mod-feedback-form');
  const next = form.getByRole('button', { name: 'Next' });
  const where = form.getByRole('textbox', { name: 'Where did you go then?' });
  const stay = form.getByRole('textbox', { name: 'What should stay as it is?' });
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', FORM);
  await page.getByRole('button', { name: 'Answer the questions' }).click();
  await form.getByRole('radio', { name: 'Yes' }).check();
  // 13 lies just above the range [0, 12] and 12 is its upper end, so the pair shows that the form
  // refuses the one and still takes the other.
  await form.getByRole('textbox').fill('13');
  await next.click();
  await expect(form.getByRole('alert')).toHaveText('This number is out of range: [0, 12]');
  await expectAccessible(page);
  await form.getByRole('textbox').fill('12');
  await next.click();

  await where.fill('To the footbridge');
  await context.setOffline(true);
  await page.reload();
  // Next was not pressed on this page yet, so the text must have been stored while it was typed.
  await expect(where).toHaveValue('To the footbridge');
  await form.getByRole('combobox').selectOption('The reeds');
  await next.click();
  // What is missing holds nobody back on the way back.
  await form.getByRole('button', { name: 'Previous' }).click();
  // The option was chosen by its label, but this compares its value: 'The reeds' is the option
  // with the value 1.
  await expect(form.getByRole('combobox')).toHaveValue('1');
  await next.click();
  await stay.fill('The tea after the samples');
  await form.getByRole('button', { name: 'Hand in' }).click();
  await expect(form).toContainText('Your answers are on this device');
  await context.setOffline(false);
  await form.getByRole('button', { name: 'Continue' }).click();
  await expect(page.locator('page-core-course-section').first()).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.locator('addon-mod-feedback-index')).toContainText('You have answered this form.');

  // A page made by the browser itself has a context of its own, so the teacher shares neither
  // storage nor session with the learner.
  const other = await browser.newPage({ baseURL, viewport: { width: 1280, height: 900 } });
  await other.goto('/');
  await signIn(other, TEACHER);
  await openActivity(other, 'Biology', FORM);
  await other.getByRole('tab', { name: 'Results' }).click();
  await expect(other.locator('addon-mod-feedback-analysis').filter({ hasText: 'Thursdays' })).toContainText(
    'Average: 10.33',
  );
  await other.getByRole('button', { name: 'Responses' }).click();
  const response = other.locator('page-addon-mod-feedback-attempt');
  await expect(response).toContainText(LEARNER.name);
  await expect(response).toContainText('The tea after the samples');
  await expectAccessible(other);
  await other.close();
});
