/*
 * Walks through the app's settings and checks that they say so when the network is missing, and
 * that a changed switch and language last. The network goes and comes back between the steps on
 * purpose: sending and fetching a language need it, while the last reload has to do without.
 */
import { dismiss, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

test('settings tell what they do, and hold after a restart @main @offline', async ({ page, context }) => {
  const open = (name: string) =>
    page.locator('page-core-settings-list').getByRole('button', { name, exact: true }).click();
  const goBack = () => page.getByRole('button', { name: 'Back' }).last().click();
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await expectAccessible(page);

  await open('About');
  await expect(page.locator('page-core-settings-about')).toContainText('Online');
  await expectAccessible(page);
  await goBack();

  await open('Synchronisation');
  await expectAccessible(page);
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Send now' }).click();
  await dismiss(page, "You're offline");
  await goBack();

  await open('General');
  await expectAccessible(page);
  await page.getByRole('switch', { name: 'Format texts' }).uncheck();
  // Only the languages that somebody used are on the device.
  await page.getByLabel('Language').selectOption('Español');
  await expect(page.getByRole('alert')).toContainText('connection');
  await context.setOffline(false);
  // The switch is looked up by its Spanish name, so finding it shows that the language arrived
  // once the network was back, without another choice by the user.
  const formats = page.getByRole('switch', { name: 'Dar formato' });
  await expect(formats).not.toBeChecked();
  await context.setOffline(true);
  await page.reload();
  await expect(formats).not.toBeChecked();
});
