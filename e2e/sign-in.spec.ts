/*
 * Drives the app in a browser through signing in, losing a session, logging out and keeping
 * several accounts. The tests act on the app through the helpers from ./app, and on the site
 * behind it through site.control, which sets up trouble and reads back what the site has stored.
 * Trouble is set up before the action that shall meet it, and results that arrive late are polled
 * for. Two helpers further down open the site in a second window and check that this window has
 * been logged out.
 */
import type { Page } from '@playwright/test';
import type { ControlName, ControlParameters } from '../site/control';
import {
  LEARNER,
  TEACHER,
  connect,
  dismiss,
  endSession,
  endSessionFor,
  expectMainMenu,
  hasStoredSession,
  openActivity,
  openCourses,
  openMenuEntry,
  signIn,
  typeCredentials,
  typePassword,
  waitForOfflineCopy,
} from './app';
import { type Site, expect, expectAccessible, test } from './test';

test('signs in, stays signed in, and starts without a network @main @offline', async ({ page, context }) => {
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  await expect(page.getByRole('heading')).toHaveText('Quorvel Desktop');
  await expect(page).toHaveTitle('Quorvel Desktop');
  // The count is exact, so a second manifest link fails the test as much as a missing one.
  await expect(page.locator('head > link[rel=manifest]')).toHaveCount(1);
  await expectAccessible(page);

  await connect(page);
  await expect(page.getByRole('heading', { name: 'Log in', exact: true })).toBeVisible();
  await expect(page).toHaveTitle('Log in – Quorvel Desktop');
  // A wrong password must cost the user nothing: once the message is dismissed, both fields still
  // hold their text and the focus is back in the password.
  await typeCredentials(page, LEARNER.username, 'wrong');
  await dismiss(page, 'That user name and password do not match.');
  await expect(page.getByLabel('Username')).toHaveValue(LEARNER.username);
  await expect(page.getByRole('textbox', { name: 'Password' })).toHaveValue('wrong');
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeFocused();
  await expectAccessible(page);

  // The user name is still there from the failed try, so the password alone is enough.
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);
  await expectAccessible(page);

  // The next start loads from it.
  await waitForOfflineCopy(page);
  // This reload still has a network and shows that the sign-in outlives a restart. The one after
  // setOffline has to manage with the offline copy alone.
  await page.reload();
  await expectMainMenu(page);

  await context.setOffline(true);
  await page.reload();
  await expectMainMenu(page);
});

test('Enter sends what was typed while the device was busy', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await page.getByLabel('Username').fill(LEARNER.username);
  await page.getByRole('textbox', { name: 'Password' }).focus();
  // The promise is not awaited here. Awaiting it would let the half second pass before anything is
  // typed.
  const busy = page.evaluate(() => {
    // An empty loop holds the page's main thread for 500 ms, so that no event handler can run in
    // the meantime.
    const end = Date.now() + 500;
    while (Date.now() < end);
  });
  // All three are under way before the first is awaited, so the text and the Enter reach the page
  // while it is blocked. The text goes first, and the app has to handle the two in that order.
  await Promise.all([busy, page.keyboard.insertText(LEARNER.password), page.keyboard.press('Enter')]);
  await expectMainMenu(page);
});

test('the sign-in holds texts of twice the usual size', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await expect(page.getByLabel('Username')).toBeVisible();
  // Sizes given in rem follow the font size of the root element, so this doubles them as a user's
  // text setting would.
  await page.evaluate(() => (document.documentElement.style.fontSize = '200%'));
  // Returns the markup of the elements that stick out, not their number, so that a failure shows
  // which ones they are.
  const outside = await page.locator('page-core-login-credentials ion-content').evaluate((content) => {
    // Only the right edge counts. In a window 400 pixels wide, a part that ends at 412 is reported
    // and one that ends at 400 is not.
    const isOutside = (part: Element) => part.getBoundingClientRect().right > innerWidth;
    return [...content.querySelectorAll('*')].filter(isOutside).map(({ outerHTML }) => outerHTML);
  });
  expect(outside).toEqual([]);
});

test('says so when the app cannot start', async ({ page, problems }) => {
  // One that is missing may be on its way to the server. This one has lost its end.
  await page.route('**/assets/config.json', (route) => route.fulfill({ contentType: 'application/json', body: '{' }));
  // The route has to be in place by now, because the app may ask for its configuration as soon as
  // it loads.
  await page.goto('/');
  await expect(page.getByText('The app could not start.')).toBeVisible();
  // The SyntaxError comes from parsing the lone brace. It is expected here, so it is taken out of
  // the collected problems once it has been found.
  expect([...problems].join()).toContain('SyntaxError');
  problems.clear();
});

/**
 * One way in which a site can keep the user out. The type parameter ties the parameters to the
 * control that takes them, so an entry can't mix the two up.
 */
interface Trouble<Name extends ControlName = ControlName> {
  readonly site: string;
  readonly control: Name;
  readonly parameters: ControlParameters<Name>;
  readonly shown: string;
}

/**
 * Infers the control's name from the entry, checks the parameters against that one control, and
 * then widens the type so that entries for different controls fit into one array. The cast changes
 * nothing at run time.
 */
const trouble = <Name extends ControlName>(value: Trouble<Name>): Trouble => value as unknown as Trouble;

/**
 * Each entry becomes a test of its own. Its site text completes the title, as in "tells why a site
 * in maintenance does not let the user in", and its shown text is the part of the message to look
 * for.
 */
const TROUBLES = [
  trouble({
    site: 'in maintenance',
    control: 'maintenance',
    parameters: { on: true, message: 'Back at noon.' },
    shown: 'The site is under maintenance. Back at noon.',
  }),
  trouble({
    site: 'that wants no apps',
    control: 'configure',
    parameters: { name: 'enablemobilewebservice', value: false },
    shown: "Your site doesn't allow this app.",
  }),
  trouble({
    site: 'of another product',
    control: 'fail',
    parameters: { status: 200, times: 20 },
    shown: "isn't a learning site that the app knows",
  }),
];

for (const { site: kind, control, parameters, shown } of TROUBLES) {
  test(`tells why a site ${kind} does not let the user in, and lets in later`, async ({ page, site }) => {
    // The trouble is there before the app loads, so the first contact with the site runs into it.
    await site.control(control, parameters);
    await page.goto('/');
    await connect(page);
    await expect(page.getByText(shown)).toBeVisible();
    await expectAccessible(page);

    // The site recovers while the app still shows the message. "Try again" has to lead on from
    // there without a reload.
    await site.control('reset', {});
    await page.getByRole('button', { name: 'Try again' }).click();
    await signIn(page);
  });
}

test('an ended session asks for the password and goes on in the app', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await endSession(site);
  // The session ended on the site alone. The app finds out when it starts again with what it has
  // stored.
  await page.reload();
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  await expectAccessible(page);

  // A wrong password must leave the question standing, so that the right one can follow at once.
  await typePassword(page, 'wrong');
  await dismiss(page, 'do not match');
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);
});

test('what the user does goes on after a new sign-in on the way, and no error follows those who leave', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await openCourses(page);
  await page.getByRole('button', { name: 'Search courses' }).click();
  await page.getByRole('textbox', { name: 'Search' }).fill('Baking');
  await page.keyboard.press('Enter');
  await page.locator('page-core-courses-search').getByRole('button', { name: 'Baking club' }).click();
  const preview = page.locator('page-core-courses-course-preview');
  await preview.getByRole('button', { name: 'Join' }).click();
  await dismiss(page, 'Join this course?', 'Join');
  // The session ends for the enrolment call, so the question for the password comes in the middle
  // of joining.
  await endSessionFor(site, 'core_course_add_enrolment');
  await page.getByLabel('Course key').fill('cinnamon');
  await page.keyboard.press('Enter');
  await typePassword(page, LEARNER.password);

  // The course key was typed once, before the password. That the contents can be opened shows that
  // the joining was carried through after the new sign-in.
  const contents = preview.getByRole('button', { name: 'Contents' });
  await expect(contents).toBeVisible();
  await endSessionFor(site, 'core_course_get_sections', 2);
  await contents.click();
  // This time the user gives up. That leads to the list of accounts, where the account can still
  // be chosen.
  await page.getByRole('button', { name: 'Cancel' }).click();
  const account = page.getByRole('button', { name: LEARNER.name });
  await expect(account).toBeVisible();
  await endSession(site);
  // Nobody may have asked for the course a second time.
  await site.control('calm', {});
  // A dialog would cover all this.
  await account.click();
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);
});

test('who gives up the new sign-in gets out, also of a quiz whose answers the site refuses', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Whose eggs are these?');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  const player = page.locator('page-addon-mod-quiz-player');
  await player.getByRole('radio', { name: 'A common frog’s' }).check();
  // Set up after the quiz has started, so that the first answers sent by "Next" already meet the
  // refusal.
  await endSessionFor(site, 'mod_quiz_submit_answers', 100);
  // Playwright refuses to click when a locator matches several elements, so one button is picked.
  await player.getByRole('button', { name: 'Next' }).last().click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('button', { name: LEARNER.name })).toBeVisible();
});

test('who gives up while a slow site signs them in leaves a locked account', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await endSession(site);
  await page.reload();
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  // Two and a half seconds leave time to see the progress bar and to cancel while the sign-in is
  // still waiting.
  await site.control('delay', { function: 'core_site_get_info', milliseconds: 2500 });
  await typePassword(page, LEARNER.password);
  await expect(page.getByRole('progressbar', { name: 'Loading' })).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();

  const account = page.getByRole('button', { name: LEARNER.name });
  await expect(account).toBeVisible();
  // Counts the tokens that the site holds at this moment, not what the app believes it has.
  const countTokens = async () => ((await site.control('read', { record: 'tokens' })) as unknown[]).length;
  // The order of these two polls matters. The cancelled sign-in still gets a token, and the app
  // has to hand it back. Waiting for 0 alone could succeed before the token had been issued.
  await expect.poll(countTokens).toBe(1);
  await expect.poll(countTokens).toBe(0);
  // Choosing the account must ask for the password, although the right one was typed before the
  // cancel.
  await account.click();
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeVisible();
});

test('a log-out that was cut short lets nobody in, and is finished by the next start', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  // Stands for an app that is closed halfway through its clean-up: the entry "session" can be
  // removed, while the removal of everything else hangs.
  await page.evaluate(() => {
    const { prototype } = FileSystemDirectoryHandle;
    const { removeEntry } = prototype;
    // A function and not an arrow, because the original method needs the directory handle as its
    // "this".
    prototype.removeEntry = function (name, options) {
      // The promise for other names never settles, so whatever waits for it stays where it is.
      return name === 'session' ? removeEntry.call(this, name, options) : new Promise(() => {});
    };
  });
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, 'Log out?', 'Log out');
  await expect(page.getByText('Loading')).toBeVisible();
  // That comes first, and takes a moment on a busy device.
  await expect.poll(() => hasStoredSession(page)).toBe(false);
  // The replaced method is lost with the page, so the new start can remove files again and finish
  // the work.
  await page.reload();
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // The token on the site has to go as well, although the log-out was interrupted.
  await expect.poll(() => site.control('read', { record: 'tokens' })).toEqual([]);
  // Lists what is left on the device: the keys of localStorage and the names in the folder
  // "sites", as far as they contain 32 hexadecimal digits in a row.
  const findRest = () =>
    page.evaluate(async () => {
      // Without the option to create it, a missing folder is an error, so "sites" itself has to
      // outlast the log-out.
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('sites');
      const names = [...Object.keys(localStorage)];
      for await (const name of folder.keys()) {
        names.push(name);
      }
      // The pattern is not anchored, so a key with something before or after the digits counts
      // too.
      return names.filter((name) => /[0-9a-f]{32}/.test(name));
    });
  await expect.poll(findRest).toEqual([]);
});

test('nobody else reads on in an account whose session has ended, and its user finds what they wrote', async ({
  page,
  site,
  context,
}) => {
  const draft = 'I have found the eggs of a frog.';
  const proof = 'I could not sleep, so I have no proof.';
  // Locators look for their element each time they are used, so they can be set up before the app
  // is open.
  const account = page.getByRole('button', { name: LEARNER.name });
  const password = page.getByRole('textbox', { name: 'Password' });
  const form = page.getByRole('textbox', { name: 'Text' });
  const openForm = async () => {
    await openActivity(page, 'Mathematics', 'A proof, unsigned');
    await page.getByRole('button', { name: 'Add your work' }).click();
  };
  await page.goto('/');
  await signIn(page);
  await openForm();
  await form.fill(proof);
  // Leaves the form without saving, so the text has to be kept by the app itself.
  await openMenuEntry(page, 'Messages');
  await page.getByRole('button', { name: TEACHER.name }).first().click();
  const message = page.getByRole('textbox', { name: 'New message' });
  await message.fill(draft);
  // The session ends after the message is written and before it is sent, so sending it brings up
  // the question for the password.
  await endSession(site);
  await message.press('Enter');
  await expect(password).toBeVisible();
  // The draft is still in the document at this point. What counts is that it can't be seen, and
  // styles for print could bring it back on paper.
  await expect(page.getByText(draft)).not.toHaveCount(0);
  await page.emulateMedia({ media: 'print' });
  await expect(page.getByText(draft).filter({ visible: true })).toHaveCount(0);
  await page.emulateMedia({ media: 'screen' });

  await page.goBack();
  await expect(account).toBeVisible();
  // Without a network the site can't be asked, and the account must stay locked all the same.
  await context.setOffline(true);
  await account.click();
  await expect(password).toBeVisible();
  await context.setOffline(false);
  // Starts the app afresh, so what turns up below comes from storage and not from the memory of
  // the page.
  await page.goto('/');
  await account.click();
  await typePassword(page, LEARNER.password);
  await openMenuEntry(page, 'Messages');
  await page.getByRole('button', { name: TEACHER.name }).first().click();
  // The message whose sending was interrupted is part of the conversation once its writer is back.
  await expect(page.getByRole('log')).toContainText(draft);
  await openForm();
  await expect(form).toContainText(proof);
});

test('keeps several accounts apart and deletes one', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await endSession(site);
  await page.reload();
  // Giving up the new sign-in leads to the list of accounts, from which the second one is added.
  await page.getByRole('button', { name: 'Cancel' }).click();

  // An installed app has no other button that leads back. One step is enough, however often the user has tapped.
  await page.getByRole('button', { name: 'Add' }).dblclick();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Add' }).click();
  await expectAccessible(page);
  await signIn(page, TEACHER);
  // With two accounts stored, the app has to start with the one that signed in last.
  await page.reload();
  await expectMainMenu(page, TEACHER.name);

  const logOut = page.getByRole('button', { name: 'Log out' });
  await logOut.click();
  await dismiss(page, 'Log out?', 'Cancel');
  // After a cancel the focus returns to the button that opened the question, so a keyboard user
  // keeps their place.
  await expect(logOut).toBeFocused();
  await logOut.click();
  await dismiss(page, 'Log out?', 'Log out');
  // The log-out takes away the teacher's account and leaves the learner's in the list.
  await expect(page.getByText(LEARNER.name)).toBeVisible();
  await expect(page.getByText(TEACHER.name)).toBeHidden();
  await expectAccessible(page);

  // This click needs a single match, so the entries have no such button of their own until it is
  // pressed. The next line then picks the one inside the list.
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('listitem').getByRole('button', { name: 'Delete' }).click();
  await dismiss(page, `The account ${LEARNER.name} (Linden Hill School)`, 'Delete');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
});

/** Opens the user's messages on the site in a window that the app signs in. */
async function openMessages(page: Page, site: Site): Promise<Page> {
  // The fields are separated by bars. The first is the label that is clicked below, the second the
  // address that the window opens.
  const value = `On the site|${site.url}/message/index.php|browser||`;
  await site.control('configure', { name: 'tool_mobile_custommenuitems', value });
  await page.goto('/');
  await signIn(page);
  // The wait starts before the click and is awaited after it. A window that opened in between
  // would otherwise be missed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'On the site' }).click();
  const messages = await opened;
  await expect(messages.getByRole('link', { name: TEACHER.name })).toBeVisible();
  return messages;
}

/**
 * Succeeds once the window is logged out. The log-out may reach the site a little later than the
 * app shows it, so the page is reloaded until it asks for a password. The short timeout keeps each
 * try to about a second.
 */
async function expectStranger(messages: Page): Promise<void> {
  await expect(async () => {
    await messages.reload();
    await expect(messages.getByLabel('Password')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await expect(messages.getByRole('link', { name: TEACHER.name })).toBeHidden();
}

/**
 * Part of the log-out question when the app can't end the session in the browser. The tests below
 * check both that it appears and that it stays away.
 */
const STAYS = 'Your browser stays logged in to the site.';

test('after the log-out neither the browser nor the token reads anything on the site', async ({ page, site }) => {
  const messages = await openMessages(page, site);
  // The token is copied before the log-out, because the site's record of it may be gone
  // afterwards.
  const [{ token }] = (await site.control('read', { record: 'tokens' })) as { token: string }[];
  // Calls the site's service from inside its own window, where the relative address leads to the
  // site. The token is handed over as an argument, since the function runs in the browser and
  // can't see the variables of the test.
  const ask = () =>
    messages.evaluate(async (secret) => {
      const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${secret}` };
      const body = JSON.stringify({ function: 'core_site_get_info', args: {} });
      return (await fetch('/service/call', { method: 'POST', headers, body })).json();
    }, token);
  // Shows that the token works before the log-out. Without this, the refusal at the end would
  // prove nothing.
  expect(await ask()).toMatchObject({ username: LEARNER.username });

  await page.getByRole('button', { name: 'Log out' }).click();
  await expect(page.getByRole('alertdialog')).not.toContainText(STAYS);
  await dismiss(page, 'Log out?', 'Log out');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  await expectStranger(messages);
  expect(await ask()).toMatchObject({ kind: 'session' });
});

test('the question says that the browser stays signed in to a site that ends no sessions', async ({ page, site }) => {
  // Switched off before the sign-in, so the app meets a site that can't end sessions from the
  // start.
  await site.control('offer', { function: 'core_site_finish_session', on: false });
  const messages = await openMessages(page, site);
  // The app has to remember after a restart that a browser window was signed in.
  await page.reload();
  await expectMainMenu(page);
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, STAYS, 'Log out');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // One reload is enough here, since nothing is expected to change: the window stays signed in, as
  // the question said.
  await messages.reload();
  await expect(messages.getByRole('link', { name: TEACHER.name })).toBeVisible();
});

test('a log-out without a network reaches the site later, and the question says so', async ({
  page,
  site,
  context,
}) => {
  const messages = await openMessages(page, site);
  const logOut = page.getByRole('button', { name: 'Log out' });
  // Asked first with a network and cancelled, then again without one. The warning has to follow
  // the state at the moment of asking.
  await logOut.click();
  await dismiss(page, 'Log out?', 'Cancel');
  await context.setOffline(true);
  await logOut.click();
  await dismiss(page, STAYS, 'Log out');
  // The account leaves the device at once, without waiting for the network to return.
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  await context.setOffline(false);
  await expectStranger(messages);
});

test('signs in in a browser window', async ({ page, site, context }) => {
  await site.control('configure', { name: 'typeoflogin', value: 2 });
  await page.goto('/');
  await connect(page);
  // Listens on the context, which reports a new page whoever opens it.
  const opened = context.waitForEvent('page');
  await dismiss(page, "You log in on the site's own page.", 'Open in browser');
  const browser = await opened;
  // Matches both "Username" and "User name", in upper or lower case.
  await browser.getByLabel(/user ?name/i).fill(LEARNER.username);
  await browser.getByLabel('Password').fill(LEARNER.password);
  await browser.getByRole('button').first().click();
  await expectMainMenu(page);
  // The window has done its work once the app is signed in, and has to close without the user.
  await expect.poll(() => browser.isClosed()).toBe(true);

  // There nobody has to sign in any more, whoever it is.
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, STAYS, 'Log out');
});

test('speaks another language at once and from then on', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await page.getByLabel('Language').selectOption('Español');
  // The page changes its language without a reload. After the reload, the start page shows that
  // the choice was stored.
  await expect(page.getByRole('button', { name: 'Iniciar sesión', exact: true })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Conectar' })).toBeVisible();
});

test('waits for the site policy to be accepted', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  const where = { username: LEARNER.username };
  // The record is changed by its id, so the id is looked up by user name first.
  const [{ id }] = (await site.control('read', { record: 'accounts', where })) as { id: number }[];
  await site.control('write', { record: 'accounts', id, values: { policyaccepted: false } });
  await page.reload();
  await expect(page.getByText('you need to accept its policy')).toBeVisible();
  await expectAccessible(page);
  // The session ends for the very call that accepts the policy. After the password the acceptance
  // has to go through without a second click.
  await endSessionFor(site, 'core_site_mark_policy_accepted');
  const accept = page.getByRole('button', { name: 'I accept' });
  await accept.click();
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);

  // What the user does goes on after both.
  await openCourses(page);
  await page.getByRole('button', { name: 'Search courses' }).click();
  await page.getByRole('textbox', { name: 'Search' }).fill('Baking');
  // Two obstacles wait for the same search: first the ended session, then the policy. The results
  // have to appear after both without the search being sent again by hand.
  await endSessionFor(site, 'core_course_search_courses');
  await site.control('fail', { function: 'core_course_search_courses', kind: 'policy', error: 'Accept it first.' });
  await page.keyboard.press('Enter');
  await typePassword(page, LEARNER.password);
  await accept.click();
  await expect(page.getByRole('button', { name: 'Baking club' })).toBeVisible();
});
