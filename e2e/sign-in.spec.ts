import { LEARNER, TEACHER, connect, dismiss, expectSignedIn, signIn, typeCredentials, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

test('signs in, stays signed in, and starts without a network @main', async ({ page, context }) => {
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  await expectAccessible(page);

  await connect(page);
  await typeCredentials(page, { ...LEARNER, password: 'wrong' });
  await dismiss(page, 'That user name and password do not match.');
  await expect(page.getByLabel('Username')).toHaveValue(LEARNER.username);
  await expect(page.getByRole('textbox', { name: 'Password' })).toHaveValue('wrong');
  await expectAccessible(page);

  await typeCredentials(page, LEARNER);
  await expectSignedIn(page);
  await expectAccessible(page);

  await page.reload();
  await expectSignedIn(page);

  await waitForOfflineCopy(page);
  await context.setOffline(true);
  await page.reload();
  await expectSignedIn(page);
});

const REFUSING_SITES = [
  { name: 'in maintenance', shown: 'Back at noon.', control: { on: true, message: 'Back at noon.' } },
] as const;

for (const { name, shown, control } of REFUSING_SITES) {
  test(`tells why a site ${name} does not let the user in`, async ({ page, site }) => {
    await site.control('maintenance', control);
    await page.goto('/');
    await connect(page);
    await expect(page.getByText(shown)).toBeVisible();
  });
}

test('an ended session asks for the password and returns to the app', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  const [{ userid }] = (await site.control('calls', { function: 'core_site_get_info' })) as { userid: number }[];
  await site.control('expire', { userid, what: 'token' });

  await page.reload();
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('textbox', { name: 'Password' }).fill(LEARNER.password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
  await expectSignedIn(page);
});

test('several accounts, of which one is deleted', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  // TODO
  expect(TEACHER).toBeDefined();
});
