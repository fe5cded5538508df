/*
 * Walks through two ways in that depend on a code sent to a phone: replacing a forgotten password,
 * and confirming a new account. Both tests read the code from the outbox of the test site, try a
 * wrong one first, then the right one, and end by signing in with the credentials that should now
 * work. Between these steps they provoke refusals, and check that the dialog stays usable after
 * each of them.
 */
import type { SentMessage } from '../site/records/accounts';
import { LEARNER, connect, dismiss, expectMainMenu, typeCredentials } from './app';
import { type Site, expect, expectAccessible, test } from './test';

/**
 * The last four digits, 0103, are the ones the masked number in the first test leaves readable.
 */
const LEARNERS_PHONE = '+44 20 7946 0103';
const NEW_ACCOUNT = { username: 'aiko', password: 'aiko-learns', phone: '+44 20 7946 0107', name: 'Aiko Tanaka' };

/**
 * Takes the newest message to that number, since earlier requests may have left older codes there.
 * A message must already have arrived, or reading the code throws; callers first wait for a sign
 * that it was sent.
 */
async function readCode(site: Site, to: string): Promise<string> {
  const messages = (await site.control('outbox', { to })) as SentMessage[];
  return messages.at(-1)!.code!;
}

/** The same but for the first digit. */
const wrong = (code: string) => `${(Number(code[0]) + 1) % 10}${code.slice(1)}`;

test('a forgotten password is replaced with a code sent to the phone', async ({ page, site }) => {
  const search = page.locator('page-core-login-forgotten-password');
  const modal = page.locator('sms-confirm');
  await page.goto('/');
  await connect(page);
  await page.getByLabel('Username').fill(LEARNER.username);
  await page.getByRole('button', { name: 'Forgotten' }).click();

  // By user name the site tells which phone got the code.
  await expect(search.getByRole('textbox')).toHaveValue(LEARNER.username);
  await expectAccessible(page);
  await search.getByRole('button', { name: 'Search' }).click();
  await expect(modal.getByText('your phone: +** ** **** 0103!')).toBeVisible();
  await modal.getByRole('button', { name: 'Close' }).click();

  await search.getByText('Phone', { exact: true }).click();
  // Switching from user name to phone keeps what was typed, so the next request sends a user name
  // as a phone number and is refused.
  await expect(search.getByRole('textbox')).toHaveValue(LEARNER.username);
  await search.getByRole('button', { name: 'Get Code' }).click();
  await dismiss(page, 'There is no account with this phone number.');
  await search.getByRole('textbox').clear();
  // From a keyboard with the digits of another language.
  await search.getByRole('textbox').pressSequentially('+٤٤ ٢٠ ٧٩٤٦ ٠١٠٣');
  await expect(search.getByRole('textbox')).toHaveValue(LEARNERS_PHONE);
  // The search by user name has already put a message there. Emptying the outbox lets the count
  // below start from zero.
  await site.control('outbox', { clear: true });
  // Whoever taps again while the next page is on its way gets one code.
  await page.keyboard.press('Enter');
  // The second Enter is pressed once the first request has reached the outbox, so it falls in the
  // time before the next page takes over.
  await expect.poll(() => site.control('outbox', {})).toHaveLength(1);
  await page.keyboard.press('Enter');

  await expect(modal.getByRole('button', { name: 'Send Code' })).toBeDisabled();
  // Two presses of Enter, yet still one message: the second one must not have sent another code.
  expect(await site.control('outbox', {})).toHaveLength(1);
  const code = await readCode(site, LEARNERS_PHONE);
  // The first digit goes up by one and 9 turns into 0, so the wrong code has the right length and
  // is refused for its value alone.
  await modal.getByLabel('Code').fill(wrong(code));
  await modal.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, 'That is not the code we sent you.');
  await expectAccessible(page);
  await modal.getByLabel('Code').fill(code);
  await modal.getByRole('button', { name: 'Send Code' }).click();

  // Both fields carry the same label, so they are told apart by position: the new password first,
  // its repetition second.
  const [password, again] = [0, 1].map((index) => modal.getByRole('textbox', { name: 'Password' }).nth(index));
  const change = modal.getByRole('button', { name: 'Change Password' });
  // A ratio of 1 asks for the whole button to be in view, not just an edge of it.
  await expect(change).toBeInViewport({ ratio: 1 });
  // The two entries agree here, so it is the password itself that keeps the button disabled.
  await password.fill('nothing');
  await again.fill('nothing');
  await expect(change).toBeDisabled();
  // Changing one field alone makes the two differ, which brings up the message about it.
  await password.fill('nothingness');
  await expect(modal.getByText('Password do not match!')).toBeVisible();
  await expectAccessible(page);
  await again.fill('nothingness');
  // The form lets this longer password pass, but the change is still refused as too weak. The
  // dialog must then accept another one without a new code.
  await change.click();
  await dismiss(page, 'This password is too weak.');
  await password.fill('a new secret');
  await again.fill('a new secret');
  await change.click();
  await dismiss(page, 'Your password is changed.');

  await expect(search).toBeHidden();
  await typeCredentials(page, LEARNER.username, 'a new secret');
  await expectMainMenu(page);
});

test('a new account opens once the code sent to its phone confirms it', async ({ page, site }) => {
  const { username, password, phone, name } = NEW_ACCOUNT;
  const modal = page.locator('signup-confirm');
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, username, password);
  await dismiss(page, 'Your account is not confirmed yet.');

  await page.getByRole('button', { name: 'Confirm Account By Phone Number' }).click();
  // The phone number is still empty here, so the request is answered with a demand for one.
  await modal.getByRole('button', { name: 'Get Code' }).click();
  await dismiss(page, 'Please enter phone number');
  await modal.getByLabel('Phone Number').fill(phone);
  await expectAccessible(page);
  await modal.getByRole('button', { name: 'Get Code' }).click();
  await dismiss(page, 'We sent you a code.');

  const code = await readCode(site, phone);
  await modal.getByLabel('Code').fill(wrong(code));
  await modal.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, 'That is not the code we sent you.');
  // Makes the confirmation fail although the code is right. The failure has to hold for one call,
  // because the same code is sent again below and must succeed.
  await site.control('fail', { function: 'auth_email_signup_user', error: 'Not today.' });
  await modal.getByLabel('Code').fill(code);
  await modal.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, 'Not today.');
  // The code has to survive the failure, so the user can send it again without typing.
  await expect(modal.getByLabel('Code')).toHaveValue(code);
  await modal.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, 'Your account is confirmed.');

  await typeCredentials(page, username, password);
  await expectMainMenu(page, name);
});
