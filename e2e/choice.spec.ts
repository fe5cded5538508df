/*
 * Makes a choice without a network, reloads, and goes online again so that it is sent. A second
 * account then looks at the result, and finally the choice is removed. The order matters, as each
 * step relies on what the one before left on the device or on the site.
 */
import { LEARNER, TEACHER, dismiss, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const WALK = 'Which day for the night walk?';

test('a choice made without a network survives a restart, and counts for others once it is sent @main @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  const choice = page.locator('addon-mod-choice-index');
  const save = choice.getByRole('button', { name: 'Save my choice' });
  await page.goto('/');
  await signIn(page);
  // The reload below happens offline, so everything it needs has to be on the device before the
  // network is cut.
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', WALK);
  await expect(choice).toContainText('Everyone sees what you choose, with your name.');
  await expect(save).toBeDisabled();
  await expectAccessible(page);

  await context.setOffline(true);
  await choice.getByRole('radio', { name: 'Wednesday' }).check();
  await save.click();
  await expect(choice).toContainText('Your work here waits to be sent.');
  await page.reload();
  await expect(choice.getByRole('radio', { name: 'Wednesday' })).toBeChecked();
  await context.setOffline(false);
  await expect(choice).not.toContainText('Your work here waits to be sent.');
  await expect(choice.getByRole('button', { name: LEARNER.name })).toBeVisible();

  // This page has a context of its own and shares neither storage nor sign-in with the first. What
  // the teacher sees must therefore have come from the site.
  const other = await browser.newPage({ baseURL });
  await other.goto('/');
  await signIn(other, TEACHER);
  await openActivity(other, 'Biology', WALK);
  await expect(other.getByRole('listitem').filter({ hasText: 'Wednesday' })).toContainText(LEARNER.name);
  await other.close();

  await choice.getByRole('button', { name: 'Remove my choice' }).click();
  await dismiss(page, 'Are you sure?', 'Remove my choice');
  await expect(choice.getByRole('radio', { name: 'Wednesday' })).not.toBeChecked();
  // The pressed button has gone.
  await expect(choice.getByRole('radio').last()).toBeFocused();
});
