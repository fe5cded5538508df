/*
 * Changes the learner's last name and phone number in the profile editor, then follows both
 * through the app. The name is looked for at once on the profile and on the More page, the phone
 * number after a reload with the network cut. The order matters: the offline copy is waited for
 * before the edit, and the network goes last, so what the reload shows has to come from the
 * device.
 */
import { LEARNER, dismiss, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

test('a new name shows everywhere, and the new phone number also without a network @offline', async ({
  page,
  context,
}) => {
  const name = 'Lena Diallo';
  const phone = '+44 20 7946 0199';
  const profile = page.locator('page-core-user-profile');
  const editor = page.locator('page-editprofile');
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await page.locator('page-core-mainmenu-more').getByText(LEARNER.name).click();
  await profile.getByRole('button', { name: 'Edit', exact: true }).click();
  // An emptied phone field has to block the update, and the page is checked for accessibility in
  // that state before a number goes in.
  await editor.getByLabel('Phone').fill('');
  await expect(editor.getByRole('button', { name: 'Update Profile' })).toBeDisabled();
  await expectAccessible(page);
  await editor.getByLabel('Phone').fill(phone);
  // Just the last name is typed, so the first word of the full name must be the first name the
  // account already has.
  await editor.getByLabel('Last name').fill('Diallo');
  await editor.getByRole('button', { name: 'Update Profile' }).click();
  await dismiss(page, 'Your profile was updated');
  await expect(editor).toHaveCount(0);
  await expect(profile.getByRole('heading', { name, level: 2 })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.locator('page-core-mainmenu-more').getByText(name)).toBeVisible();

  await context.setOffline(true);
  await page.reload();
  await page.getByRole('tab', { name: 'More' }).click();
  await page.locator('page-core-mainmenu-more').getByText(name).click();
  await profile.getByRole('button', { name: 'Details' }).click();
  await expect(page.getByRole('link', { name: phone })).toBeVisible();
  await expectAccessible(page);
});
