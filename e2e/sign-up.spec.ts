/*
 * Drives the app through creating an account, from the question for the age to the first sign-in.
 * Shared helpers open and fill the form, and the tests then disturb the way with lost answers,
 * reloads, expired answers and passing time. What the site received is read back through
 * site.control. Tests that are not about the age question switch it off before they open the form.
 */
import type { Page } from '@playwright/test';
import { LEARNER, connect, dismiss, expectMainMenu, leave, pullToRefresh, signIn, typeCredentials } from './app';
import { type Site, expect, expectAccessible, test } from './test';

/**
 * The blanks at both ends are there on purpose. They must reach the site as typed, which the first
 * test checks in the stored account and by signing in.
 */
const PASSWORD = ' Pond-life 7 ';
const CREATE = 'Create my account';

/**
 * Starts the app afresh, so it also serves to reach the form a first time in each test.
 */
async function openSignup(page: Page): Promise<void> {
  await page.goto('/');
  await connect(page);
  await page.getByRole('button', { name: 'Create new account' }).click();
}

/** The page below asks for one, too. */
async function typeUsername(page: Page, username: string): Promise<void> {
  // The accessible name holds the label and the word "Required", with or without a blank between
  // them. The anchor keeps out names that merely contain the label.
  await page.getByRole('textbox', { name: /^Username ?Required/ }).fill(username);
}

/** Everything that the form asks for, but for the policy. */
async function fillForm(page: Page, username: string): Promise<void> {
  await typeUsername(page, username);
  await page.getByRole('textbox', { name: /^Password ?Required/ }).fill(PASSWORD);
  await page.getByRole('textbox', { name: /^E-mail address ?Required/ }).fill('nora@home.example');
  await page.getByLabel('E-mail address again').fill('nora@home.example');
  await page.getByLabel('First name').fill('Nora');
  await page.getByLabel('Last name').fill('Winter');
  await page.getByLabel('Contact Number').fill('+44 20 7946 0999');
  await page.getByLabel('I am a').selectOption('Parent');
  // A leap day, and a valid one, since 1984 divides by four.
  await page.getByLabel('Birthday').fill('1984-02-29');
  // A click on the label toggles the box, so filling the same form twice would clear it again.
  await page.getByText('Send me the school newsletter').click();
}

/**
 * Checks a selection of what fillForm typed. The form does not keep the password when it is left
 * or reloaded, so type it again before calling this.
 */
async function expectFilled(page: Page): Promise<void> {
  await expect(page.getByRole('textbox', { name: /^Password ?Required/ })).toHaveValue(PASSWORD);
  await expect(page.getByLabel('Last name')).toHaveValue('Winter');
  await expect(page.getByLabel('Contact Number')).toHaveValue('+44 20 7946 0999');
  await expect(page.getByLabel('I am a')).toHaveValue('Parent');
  await expect(page.getByLabel('Birthday')).toHaveValue('1984-02-29');
}

/**
 * Takes the first number of exactly six digits from each message and returns the last one found,
 * so messages without a code are skipped. For texts that yield 111111, nothing and 222222, the
 * result is 222222. There has to be at least one code.
 */
async function readCode(site: Site): Promise<string> {
  const messages = (await site.control('outbox', {})) as { text: string }[];
  return messages.map(({ text }) => /\b\d{6}\b/.exec(text)?.[0]).findLast((code) => code)!;
}

test('signs up, and keeps what was typed through every trouble on the way', async ({ page, site, context }) => {
  await site.control('configure', { name: 'agedigitalconsentverification', value: false });
  await openSignup(page);
  const create = page.getByRole('button', { name: CREATE });
  // Sent empty, the form has to bring the first message into view, not just write it somewhere on
  // the page.
  await create.click();
  await expect(page.getByText('Enter your username.')).toBeInViewport();
  await expect(page.getByLabel('Address', { exact: true })).toHaveCount(0);
  await expectAccessible(page);

  // The learner's name in capitals with blanks around it still counts as taken, so neither makes
  // it a different name.
  await fillForm(page, ` ${LEARNER.username.toUpperCase()} `);
  // Two letters are swapped, so the form has to notice the difference before it creates anything.
  await page.getByLabel('E-mail address again').fill('nora@home.exampel');
  await page.getByText('I accept').click();
  await create.click();
  await expect(page.getByText("The two e-mail addresses aren't the same.")).toBeInViewport();
  await page.getByLabel('E-mail address again').fill('nora@home.example');

  await create.click();
  await dismiss(page, 'This user name is taken.');
  await expectFilled(page);

  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Create new account' }).click();
  const password = page.getByRole('textbox', { name: /^Password ?Required/ });
  // The form comes back with everything but the password, which the user has to type again.
  await expect(password).toHaveValue('');
  await password.fill(PASSWORD);
  await expectFilled(page);
  // A reload empties the memory of the page, so the fields checked below come from storage.
  await page.reload();
  await connect(page);
  await page.getByRole('button', { name: 'Create new account' }).click();
  await password.fill(PASSWORD);
  await expectFilled(page);

  // Becomes "nora" on the way, the name under which the account is looked up further down.
  await typeUsername(page, ' Nora ');
  await context.setOffline(true);
  await create.click();
  // Either wording will do.
  await dismiss(page, /connect|online/);
  await context.setOffline(false);
  // The page is pulled down from its top, and the form was left scrolled to the button at its end.
  await page.getByRole('textbox', { name: /^Username ?Required/ }).scrollIntoViewIfNeeded();
  await pullToRefresh(page);
  // The fields are checked after the refresh has finished, as it could still replace them before.
  await expect(page.locator('.refresher-active')).toHaveCount(0);
  await expectFilled(page);

  // A refusal without any warning gives the app no reason to show, so it falls back on its own
  // message.
  await site.control('answer', { function: 'auth_email_signup_user', answer: { success: false, warnings: [] } });
  await create.click();
  await dismiss(page, "Your account couldn't be created.");

  // The site does its work, and the app does not hear of it: neither at once nor when it asks again.
  const loseAnswer = () =>
    page.route(
      '**/service/open',
      async (route) => {
        const request = route.request();
        // Only browsers know the names below "localhost".
        const address = Object.assign(new URL(request.url()), { hostname: '127.0.0.1' });
        // The request goes to a numeric address, so the header has to carry the host that the site
        // expects.
        const headers = { ...request.headers(), host: new URL(site.url).host };
        // The request really reaches the site and takes effect there. The abort that follows hides
        // the answer from the app.
        await route.fetch({ url: address.href, headers });
        await route.abort();
      },
      { times: 2 },
    );
  await loseAnswer();
  await create.click();
  await dismiss(page, "couldn't connect");
  // The two lost answers are used up, so this request gets through. The account exists by now, and
  // the app has to go on to the confirmation instead of calling the name taken.
  await create.click();
  const confirmation = page.locator('signup-confirm');
  await expect(confirmation).toContainText('An email should have been sent');
  await expect(confirmation).not.toContainText('sent to your phone');
  const [account] = (await site.control('read', { record: 'accounts', where: { username: 'nora' } })) as [
    { password: string; customfields: { shortname: string; value: string }[] },
  ];
  expect(account.password).toBe(PASSWORD);
  // Turns the list of fields into one object. An entry with the shortname "type" and the value
  // "Parent" becomes { type: 'Parent' }.
  const values = Object.fromEntries(account.customfields.map(({ shortname, value }) => [shortname, value]));
  // The address was not on the form and is stored empty, and the ticked box is stored as the text
  // "1".
  expect(values).toMatchObject({ type: 'Parent', Address: '', newsletter: '1' });

  await confirmation.getByRole('button', { name: 'Get Code' }).click();
  await dismiss(page, 'We sent you a code.');
  await expect(confirmation).toContainText('sent to your phone: +44 20 7946 0999');
  // The code is read after the app has said that it was sent, so the message is already in the
  // outbox.
  await confirmation.getByLabel('Code').fill(await readCode(site));
  // The site confirms the account while the app hears nothing. Sending the same code again must
  // still end in success.
  await loseAnswer();
  await confirmation.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, "couldn't connect");
  await confirmation.getByRole('button', { name: 'Send Code' }).click();
  await dismiss(page, 'Your account is confirmed.');
  await typeCredentials(page, 'nora', PASSWORD);
  await expectMainMenu(page, 'Nora Winter');
});

test('what somebody typed is there again after a reload, and the next person does not find it', async ({
  page,
  site,
}) => {
  await site.control('configure', { name: 'agedigitalconsentverification', value: false });
  // Installed before the app loads, so that the timers it sets can be moved by the test.
  await page.clock.install();
  const create = page.getByRole('button', { name: 'Create new account' });
  const name = page.getByLabel('Last name');
  const text = page.getByRole('textbox', { name: 'What would you like to learn?' });
  const type = async () => {
    await name.fill('Winter');
    await text.fill('About frogs');
  };
  await openSignup(page);
  await type();
  await page.getByRole('button', { name: 'Back' }).click();
  await create.click();
  await expect(text).toHaveText('About frogs');
  // Changed right before the reload, so the latest text has to be stored without leaving the form
  // first.
  await text.fill('About newts');
  await page.reload();
  await connect(page);
  await create.click();
  await expect(text).toHaveText('About newts');
  await expect(name).toHaveValue('Winter');

  // The format is minutes and seconds. After 14 minutes the text is still there; one more minute
  // makes 15, and the app forgets it and goes back to its start.
  await page.clock.fastForward('14:00');
  await expect(name).toHaveValue('Winter');
  await page.clock.fastForward('01:00');
  await connect(page);
  await create.click();
  await expect(name).toHaveValue('');
  await expect(text).toHaveText('');

  await type();
  // A device that sleeps runs no timers.
  await page.clock.setSystemTime(await page.evaluate(() => Date.now() + 15 * 60_000));
  // The clock now reads 15 minutes later, but no timer has fired. The first touch has to make the
  // app compare the times and clear the form.
  await name.click();
  await connect(page);
  await create.click();
  await expect(name).toHaveValue('');

  await type();
  // Two steps back, out of the form and out of the log-in page, so the next sign-in begins at the
  // start.
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  // Here it is the sign-in of another person that clears the form, not the time, which has not
  // been moved on since the typing.
  await signIn(page);
  await leave(page, site);
  await page.getByRole('button', { name: 'Add' }).click();
  await connect(page);
  await create.click();
  await expect(name).toHaveValue('');
  await expect(text).toHaveText('');
});

test('the link of the mail leads into the app, past the question for a code', async ({ page, site, context }) => {
  await site.control('configure', { name: 'agedigitalconsentverification', value: false });
  await site.control('configure', { name: 'sitepolicy', value: '' });
  await openSignup(page);
  await fillForm(page, 'nora');
  await page.getByRole('button', { name: CREATE }).click();
  await page.locator('signup-confirm').getByRole('button', { name: 'Close' }).click();
  // Closing the confirmation leaves the filled form. Sending it again has to lead back to the
  // confirmation although the account already exists.
  await page.getByRole('button', { name: CREATE }).click();
  await page.locator('signup-confirm').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  // The confirmation can also be reached from the log-in page, without filling in the form.
  await page.getByRole('button', { name: 'Confirm Account By Phone Number' }).click();
  await expect(page.locator('signup-confirm')).toBeVisible();

  const [{ text }] = (await site.control('outbox', {})) as { text: string }[];
  const opened = context.waitForEvent('page');
  // Takes the link up to the next white space and opens it from the page, so the new window shares
  // its context. The "void" keeps the window object from being returned, which would have to be
  // sent back to the test.
  await page.evaluate((link) => void window.open(link), /http\S+/.exec(text)![0]);
  const browser = await opened;
  await browser.getByLabel('User name').fill('nora');
  await browser.getByLabel('Password').fill(PASSWORD);
  await browser.getByRole('button', { name: 'Sign in' }).click();
  // The app that waited for a code is signed in without one.
  await expectMainMenu(page, 'Nora Winter');
});

test('asks for the age first, and sends minors to the school', async ({ page, site }) => {
  await openSignup(page);
  const age = page.getByLabel('How old are you?');
  const proceed = page.getByRole('button', { name: 'Continue' });
  await expect(proceed).toBeDisabled();
  await expectAccessible(page);

  // The check fails once. The age stays in its field, so the second press of the button is enough.
  await site.control('fail', { function: 'core_auth_is_minor' });
  // A fraction is accepted: 16.9 leads to the form, while 15 below leads to the school.
  await age.fill('16.9');
  await proceed.click();
  await dismiss(page, 'There was an error verifying your age, please try again using the browser.');
  await proceed.click();
  await expect(page.getByRole('button', { name: CREATE })).toBeVisible();

  // Pulling the page down brings the question for the age back, so another answer can be given.
  await pullToRefresh(page);
  await age.fill('15');
  await proceed.click();
  await expect(page.getByText('office@lindenhill.example')).toBeVisible();
  await expect(page.getByRole('button', { name: CREATE })).toHaveCount(0);
  await expectAccessible(page);
});

test('tells why there is no form, and leaves when the site takes no new accounts', async ({ page, site }) => {
  await site.control('configure', { name: 'agedigitalconsentverification', value: false });
  await site.control('configure', { name: 'authinstructions', value: '<p>Use your <b>school</b> address.</p>' });
  // Two of these must not become fields: the empty one and "constructor", which a careless lookup
  // would find on any plain JavaScript object.
  await site.control('configure', { name: 'namefields', value: ['firstname', '', 'constructor', 'middlename'] });
  await site.control('fail', { function: 'auth_email_get_signup_settings', error: 'Come back at noon.' });
  await openSignup(page);
  // The site's own reason is shown in place of the form, and pulling the page down tries again.
  await expect(page.locator('core-load-failure')).toContainText('Come back at noon.');
  await expectAccessible(page);
  await pullToRefresh(page);
  await expect(page.getByRole('button', { name: CREATE })).toBeVisible();
  // The app has no words for all names that sites ask for.
  await expect(page.locator('page-core-login-email-signup')).not.toContainText('core.');
  await expect(page.getByLabel('Name (middlename)')).toBeVisible();
  // Matches part of a label, so a field for one of the odd names would raise the count above one.
  await expect(page.getByLabel('Name (')).toHaveCount(1);

  await page.getByRole('button', { name: 'Instructions' }).click();
  await expect(page.locator('ion-modal').getByText('Use your school address.')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  // The dialog has to be gone before the page is pulled down, as it would lie on top.
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // Withdrawn while the form is open. The next refresh notices it, says why and returns to the
  // log-in page.
  await site.control('offer', { feature: 'CoreLogin_emailSignup', on: false });
  await pullToRefresh(page);
  await dismiss(page, "This site doesn't offer new accounts in this way: sign-up by e-mail.");
  await expect(page.getByRole('button', { name: 'Log in', exact: true })).toBeVisible();
});

test('asks the security question again when its answer has expired', async ({ page, site, context }) => {
  await site.control('configure', { name: 'agedigitalconsentverification', value: false });
  await site.control('configure', { name: 'recaptchapublickey', value: 'key' });
  await site.control('configure', { name: 'sitepolicy', value: '' });
  // The link of the mail has no way into the app then.
  await site.control('configure', { name: 'launchurl', value: 'https://' });
  await page.clock.install();
  await openSignup(page);
  await fillForm(page, 'nora');
  await page.getByRole('button', { name: CREATE }).click();
  // Everything is filled in but the security question, and that alone holds the form back.
  await dismiss(page, 'Something is missing or not right.');

  const answer = page.getByRole('button', { name: 'Answer', exact: true });
  await context.setOffline(true);
  await answer.click();
  await dismiss(page, "You're offline.");
  await context.setOffline(false);
  await answer.click();
  const question = page.frameLocator('core-recaptcha-modal iframe');
  await expect(question.getByRole('textbox')).toBeVisible();
  // Lets 11 minutes pass with the timers that fall due on the way, which brings up the notice that
  // the answer has expired.
  await page.clock.runFor('11:00');
  await expect(page.getByText('Your answer has expired.')).toBeVisible();

  await answer.click();
  await solve(page);
  await expect(page.getByText('Your answer has expired.')).toHaveCount(0);
  // Moves the clock of the site on by an hour and leaves that of the page alone. The app still
  // takes the answer for valid, so the refusal has to come from the site.
  await site.control('clock', { seconds: 3600 });
  await page.getByRole('button', { name: CREATE }).click();
  await dismiss(page, "The answer to the security question isn't right.");

  // A new answer is all that is needed; the other fields have kept their text.
  await answer.click();
  await solve(page);
  await page.getByRole('button', { name: CREATE }).click();
  await expect(page.locator('signup-confirm')).toBeVisible();
});

/**
 * Answers the question in the open dialog by adding the first two numbers of its label: for 3 and
 * 4 it types 7. They are converted first, since adding the texts would give 34. A label without
 * two numbers can't be solved.
 */
async function solve(page: Page): Promise<void> {
  const question = page.frameLocator('core-recaptcha-modal iframe');
  const [first, second] = (await question.locator('label').innerText()).match(/\d+/g)!;
  await question.getByRole('textbox').fill(String(Number(first) + Number(second)));
  await question.getByRole('button').click();
  // Nobody taps on before the question is gone.
  await expect(page.getByText('Answered')).toBeVisible();
}
