import type { Page } from '@playwright/test';
import { DEMO_ACCOUNTS } from '../site/demo-accounts';
import { expect } from './test';

export const LEARNER = { ...DEMO_ACCOUNTS.learner, name: 'Lena Hoffmann' };
export const TEACHER = { ...DEMO_ACCOUNTS.teacher, name: 'Marta Lindqvist' };

type Account = Pick<typeof LEARNER, 'username' | 'password' | 'name'>;

export async function connect(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Connect' }).click();
}

export async function typeCredentials(page: Page, { username, password }: Omit<Account, 'name'>): Promise<void> {
  await page.getByLabel('Username').fill(username);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
}

/** From the site page to the main menu. */
export async function signIn(page: Page, account: Account = LEARNER): Promise<void> {
  await connect(page);
  await typeCredentials(page, account);
  await expectSignedIn(page, account);
}

export async function expectSignedIn(page: Page, { name }: Pick<Account, 'name'> = LEARNER): Promise<void> {
  await expect(page.locator('page-core-mainmenu-more').getByText(name)).toBeVisible();
}

/** Closes the dialog that shows the text. */
export async function dismiss(page: Page, text: string | RegExp): Promise<void> {
  const dialog = page.getByRole('alertdialog').filter({ hasText: text });
  await expect(dialog).toBeVisible();
  await dialog.getByRole('button').first().click();
  await expect(dialog).toBeHidden();
}

/** Until then the app needs the network to start. */
export async function waitForOfflineCopy(page: Page): Promise<void> {
  await page.evaluate(() => navigator.serviceWorker.ready);
}
