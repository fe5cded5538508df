/*
 * Checks that a link in a message leads back to a form already open in another tab, with what was
 * entered still in it. openWithLink writes the link into a message on the site before the login
 * and opens the activity, the test then fills in something, and findLink goes to the conversation.
 * A second copy of the form would show itself as an empty one.
 */
import type { Locator, Page } from '@playwright/test';
import { LEARNER, drum, openActivity, openMenuEntry, signIn } from './app';
import { type Site, expect, test } from './test';

/** Signs in, with a message from Samir that has a link to the activity, and opens that under "Overview". */
async function openWithLink(page: Page, site: Site, type: string, name: string): Promise<void> {
  const [{ id: module }] = (await site.control('read', { record: 'modules', where: { name } })) as { id: number }[];
  const accounts = (await site.control('accounts', {})) as { id: number; username: string }[];
  // The order of the names decides who is the sender: Samir writes, the learner receives.
  const [useridfrom, useridto] = ['samir', LEARNER.username].map(
    (username) => accounts.find((account) => account.username === username)!.id,
  );
  const messages = await site.control('read', { record: 'messages', where: { useridfrom, useridto } });
  // Takes the last of the messages found and writes over its text, so that no message is added and
  // the conversation must already have one.
  const { id } = (messages as { id: number }[]).at(-1)!;
  // The link has the address of the site and not that of the app, as in a message written
  // elsewhere. The app has to recognise it as its own.
  const text = `${site.url}/mod/${type}/view.php?id=${module}`;
  await site.control('write', { record: 'messages', id, values: { text } });
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', name);
}

/**
 * Leaves the activity open in its tab and ends in the conversation. The link is returned and not
 * tapped, so that the caller decides how.
 */
async function findLink(page: Page): Promise<Locator> {
  await openMenuEntry(page, 'Messages');
  await page.getByRole('button', { name: 'Samir Haddad' }).click();
  return page.getByRole('log').getByRole('link', { name: '/view.php' });
}

test('a link leads to a quiz that is open elsewhere, and its attempt goes on there, however fast its reader taps', async ({
  page,
  site,
}) => {
  // The link stands in one line.
  await page.setViewportSize({ width: 800, height: 800 });
  await openWithLink(page, site, 'quiz', 'Whose eggs are these?');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  const answer = page.getByRole('radio', { name: 'A common frog’s' });
  await answer.check();
  // findLink has run to its end before the tapping begins, so the conversation is on screen by
  // then. Both targets are handed over together, because a tap may come while the app is still on
  // its way from one to the other.
  await drum(page, [await findLink(page), page.getByRole('button', { name: 'Go on with the quiz' })]);
  // A new attempt would have no answer chosen.
  await expect(answer).toBeChecked();
  await expect(page.getByRole('tab', { name: 'Overview' })).toHaveAttribute('aria-selected', 'true');
});

test('a link to a survey that was begun elsewhere leads to what was written there', async ({ page, site }) => {
  await openWithLink(page, site, 'survey', 'How we learn at the pond');
  const text = page.getByRole('textbox', { name: 'What should we do more often?' });
  await text.fill('Catch newts');
  await (await findLink(page)).click();
  await expect(page.getByRole('tab', { name: 'Overview' })).toHaveAttribute('aria-selected', 'true');
  await expect(text).toHaveValue('Catch newts');
  // The link switched to the other tab and must not have taken the conversation away from this
  // one.
  await page.getByRole('tab', { name: 'Messages' }).click();
  await expect(page.getByRole('log')).toBeVisible();
});
