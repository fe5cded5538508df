/*
 * Plays out conversations in a browser: two people who write to each other while one loses the
 * network, a message whose script runs against the page, and a long list moved through by
 * keyboard. In the first test two pages stand in separate browser contexts, so that one can go
 * offline while the other goes on writing. The order of its steps matters, as what is written in
 * the tunnel is later checked for its place, its number and its state. The last test uses a
 * gallery page and needs no login.
 */
import type { Page } from '@playwright/test';
import { type Account, openMenuEntry, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const SAMIR: Account = { username: 'samir', password: 'samir-learns', name: 'Samir Haddad' };
const IN_THE_TUNNEL = ['It is dark here.', 'Still dark.', 'I can see the end!'];

const talk = (page: Page) => page.getByRole('log');

/**
 * Waits for one text to show before it types the next, which keeps the order that the tests check
 * later. The lookup takes parts of a text too, so a line that is contained in another message of
 * the conversation would match twice and fail.
 */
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
  // The page is reloaded without a network further down, which can only work if what it needs is
  // on the device by then.
  await waitForOfflineCopy(page);
  await expect(page.getByRole('tab', { name: 'Messages' })).toContainText('2');
  await openMenuEntry(page, 'Messages');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Samir Haddad' }).click();
  await expect(talk(page)).toContainText('New messages');
  await expectAccessible(page);
  // The count was 2 before. Opening Samir's conversation takes one off.
  await expect(page.getByRole('tab', { name: 'Messages' })).toContainText('1');

  // A page made from the browser gets a context with its own storage and login. Samir can be
  // signed in beside Lena, and setOffline on the other context does not reach him.
  const other = await browser.newPage({ baseURL, viewport: { width: 1280, height: 800 } });
  await other.goto('/');
  await signIn(other, SAMIR);
  await openMenuEntry(other, 'Messages');
  await other.getByRole('tab', { name: 'Contacts' }).click();
  await other.getByRole('button', { name: 'Lena Hoffmann' }).click();
  await expect(other.getByRole('textbox', { name: 'New message' })).toBeFocused();
  await write(other, 'Are you on the train?');
  await expect(talk(page).getByText('Are you on the train?')).toBeInViewport();

  await context.setOffline(true);
  await write(page, ...IN_THE_TUNNEL);
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(IN_THE_TUNNEL.length);
  // After a reload nothing is left in memory, so the three messages must come from storage, still
  // marked as not sent.
  await page.reload();
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(IN_THE_TUNNEL.length);
  await write(other, 'Lena?');
  // It shows before it is there.
  await expect(talk(other).getByLabel('Not sent')).toHaveCount(0);
  await context.setOffline(false);
  // The texts become one pattern, joined by ".*", and the "s" flag lets that run across line
  // breaks. It matches only if they arrive in the order of writing. They are not escaped, so a
  // text with a question mark or bracket would change the pattern.
  await expect(talk(other)).toContainText(new RegExp(IN_THE_TUNNEL.join('.*'), 's'));
  await expect(talk(page).getByLabel('Not sent')).toHaveCount(0);
  // Samir's question reached the site while the three were still waiting, so it goes before them
  // here, although Lena had written them earlier.
  await expect(talk(page)).toContainText(/Lena\?.*It is dark here/s);
  // One of each: the copy that waited and the one that came back from the site must not stand side
  // by side.
  for (const text of IN_THE_TUNNEL) {
    await expect(talk(page).getByText(text)).toHaveCount(1);
  }
  await other.close();
});

test('a message in another script than the app is cut off at its end and not at its beginning', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openMenuEntry(page, 'Messages');
  await page.evaluate(() => (document.documentElement.dir = 'rtl'));
  // Some browsers cut it off on the side where the element ends, whichever way its words run.
  const message = page.locator('addon-messages-discussions').getByText('We leave for the pond');
  // The words keep their own direction, so the cut falls at their end, while the line still keeps
  // to the right, where a right-to-left page begins.
  await expect(message).toHaveCSS('direction', 'ltr');
  await expect(message).toHaveCSS('text-align', 'right');
});

test('who has gone to the end with the keyboard sees what comes next', async ({ page }) => {
  await page.goto('/gallery/messages');
  const receive = page.getByRole('button', { name: 'Receive' });
  const messages = talk(page).locator('core-message');
  // Position 0 is the newest end of this list and older messages lie at negative positions. Each
  // try scrolls to the oldest one loaded so far, and the short timeout soon leads to the next try,
  // until all 84 are there.
  await expect(async () => {
    await talk(page).evaluate((list) => list.scrollTo(0, -list.scrollHeight));
    await expect(messages).toHaveCount(84, { timeout: 500 });
  }).toPass();
  await talk(page).evaluate((list) => list.scrollTo(0, 0));
  // Where the height has more than half a pixel, the keyboard ends beside the end.
  for (const part of [0.5, 1, 1.5, 2]) {
    // Gives 20.5, 21, 21.5 and 22 pixels in turn. A later style tag wins over an earlier one of
    // equal weight, so they need not be removed.
    await page.addStyleTag({ content: `core-message-list > div { padding-block-start: ${20 + part}px !important }` });
    await talk(page).focus();
    // One step more down than up, so that the last key has to arrive at the end of the list.
    for (const key of ['ArrowUp', 'ArrowUp', 'ArrowDown', 'ArrowDown', 'ArrowDown']) {
      await page.keyboard.press(key);
      await page.waitForTimeout(300);
    }
    await receive.click();
    await expect(messages.last()).toBeInViewport({ ratio: 0.9 });
  }
});
