import type { Page } from '@playwright/test';
import { type Account, openMenuEntry, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const SAMIR: Account = { username: 'samir', password: 'samir-learns', name: 'Samir Haddad' };
const IN_THE_TUNNEL = ['It is dark here.', 'Still dark.', 'I can see the end!'];

const talk = (page: Page) => page.getByRole('log');

async function write(page: Page, ...texts: readonly string[]): Promise<void> {
  const text = page.getByRole('textbox', { name: 'New message' });
  for (const line of texts) {
    await text.fill(line);
    await text.press('Enter');
    await expect(talk(page).getByText(line)).toBeInViewport();
  }
}

test('two people write to each other, one of them on a train that passes through a tunnel @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await expect(page.getByRole('tab', { name: 'Messages' })).toContainText('2');
  await openMenuEntry(page, 'Messages');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Samir Haddad' }).click();
  await expect(talk(page)).toContainText('New messages');
  await expectAccessible(page);
  await expect(page.getByRole('tab', { name: 'Messages' })).toContainText('1');

  const other = await browser.newPage({ baseURL, viewport: { width: 1280, height: 800 } });
  await other.goto('/');
  await signIn(other, SAMIR);
  await openMenuEntry(other, 'Messages');
  await other.getByRole('tab', { name: 'Contacts' }).click();
  await other.getByRole('button', { name: 'Lena Hoffmann' }).click();
  await write(other, 'Are you on the train?');
  await expect(talk(page).getByText('Are you on the train?')).toBeInViewport();

  await context.setOffline(true);
  await write(page, ...IN_THE_TUNNEL);
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(IN_THE_TUNNEL.length);
  await page.reload();
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(IN_THE_TUNNEL.length);
  await write(other, 'Lena?');
  await context.setOffline(false);
  await expect(talk(other)).toContainText(new RegExp(IN_THE_TUNNEL.join('.*'), 's'));
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(0);
  await expect(talk(page)).toContainText(/Lena\?.*It is dark here/s);
  for (const text of IN_THE_TUNNEL) {
    await expect(talk(page).getByText(text)).toHaveCount(1);
  }
  await other.close();
});
