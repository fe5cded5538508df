/*
 * Takes one learner through a chat while the site is told to play the other person, to move its
 * clock and to fail. She enters, addresses someone, sends a message again after a failure and
 * reconnects. The steps build on each other: the last one looks for a message sent earlier.
 */
import { dismiss, openActivity, signIn } from './app';
import { expect, expectAccessible, test } from './test';

const SAMIR = 4;

test('people meet in a chat, which goes on when the site has ended it', async ({ page, site }) => {
  const talk = page.getByRole('log', { name: 'Ask the ranger' });
  const text = page.getByRole('textbox', { name: 'New message' });
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Ask the ranger');
  const where = { name: 'Ask the ranger' };
  // The function of the site wants the id of the chat itself, which the module record holds as
  // `instance`.
  const [{ instance: chatid }] = (await site.control('read', { record: 'modules', where })) as { instance: number }[];
  await site.control('act', { userid: SAMIR, function: 'mod_chat_start_session', args: { chatid } });
  await page.getByRole('button', { name: 'Enter the chat' }).click();
  await expect(talk).toContainText('Lena Hoffmann is here');
  await expectAccessible(page);

  await page.getByRole('button', { name: 'Who is here' }).click();
  await expect(page.getByRole('button', { name: 'Beep' })).toHaveCount(1);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Talk' }).click();
  await expect(text).toHaveValue('To Samir Haddad: ');
  // The box already holds the name of the person addressed. Typing at its end keeps that, where
  // `fill` would replace it. The tags must later appear as plain text.
  await text.press('End');
  await text.pressSequentially('<i>Hi</i>');
  await text.press('Enter');
  await expect(talk.getByText('To Samir Haddad: <i>Hi</i>')).toBeInViewport();

  await site.control('clock', { seconds: 600 });
  await page.getByRole('button', { name: 'Who is here' }).click();
  await expect(page.locator('page-addon-mod-chat-users')).toContainText('Lena Hoffmann');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await site.control('fail', { function: 'mod_chat_add_message', error: 'Not so loud.' });
  await text.fill('HELLO?');
  await text.press('Enter');
  await dismiss(page, 'Not so loud.');
  await talk.getByRole('button', { name: 'Send again' }).click();
  await expect(talk.getByText('HELLO?')).toBeInViewport();

  await site.control('fail', { function: 'mod_chat_get_messages', error: 'The chat is full.', times: 2 });
  await dismiss(page, 'The chat is full.');
  await page.getByRole('button', { name: 'Reconnect' }).click();
  await expect(text).toBeVisible();
  // Exactly one: neither sending again nor reconnecting may leave a second copy.
  await expect(talk.getByText('HELLO?')).toHaveCount(1);
});
