/*
 * Opens links to the site through the app's `/open` address and checks where the user ends up:
 * signed in or not, with one account or two, in the same tab or another. `findReading` asks the
 * site for a page's address, `fromOutside` wraps it as a link from elsewhere, and `reading` finds
 * the text that proves the arrival. Most tests follow this path and differ in the state they set
 * up beforehand.
 */
import type { Page } from '@playwright/test';
import {
  LEARNER,
  TEACHER,
  dismiss,
  endSession,
  expectMainMenu,
  leave,
  signIn,
  storeTwoAccounts,
  typeCredentials,
  typePassword,
} from './app';
import { type Site, expect, expectAccessible, test } from './test';

const READING = 'Hold the jar upside down';

/** The address of a page that both accounts can read, as the site itself names it. */
async function findReading(site: Site): Promise<string> {
  const modules = (await site.control('read', { record: 'modules' })) as { id: number; name: string }[];
  // The id is looked up by the page's name, so the tests don't depend on the order in which the
  // site numbers its modules.
  const { id } = modules.find(({ name }) => name === 'How to take a water sample')!;
  return `${site.url}/mod/page/view.php?id=${id}`;
}

/**
 * Encoding keeps the inner query whole: `?id=7` travels as `%3Fid%3D7` and is not mixed up with
 * the parameters of `/open`.
 */
const fromOutside = (url: string) => `/open?url=${encodeURIComponent(url)}`;
/**
 * The text may occur more than once, and an assertion on several matches would fail, so the last
 * one is taken.
 */
const reading = (page: Page) => page.locator('addon-mod-page-index').getByText(READING).last();

test('a link opens the app at its page, after a sign-in where that is needed', async ({ page, site }) => {
  const url = await findReading(site);
  await page.goto(fromOutside(url));
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  await expect(reading(page)).toBeVisible();

  // With the app closed.
  await page.goto('about:blank');
  await page.goto(fromOutside(url));
  await expect(reading(page)).toBeVisible();

  await page.goto(fromOutside(`${site.url}/mod/unknown/view.php?id=1`));
  await dismiss(page, 'The app has no page for this link', 'Cancel');
  // The character after `example` looks like a slash but does not end the host name. The dialog
  // must therefore show the host in its encoded form, beginning with `xn--` after the first dot.
  await page.goto(fromOutside('https://lindenhill.example⁄news.evil.example/'));
  await dismiss(page, 'https://lindenhill.xn--', 'Cancel');
  await expectMainMenu(page);

  await leave(page, site);
  await page.goto(fromOutside(url));
  await typePassword(page, LEARNER.password);
  await expect(reading(page)).toBeVisible();
});

test('who signs in for a link for the first time accepts the policy on the way', async ({ page, site }) => {
  const where = { username: LEARNER.username };
  const [{ id }] = (await site.control('read', { record: 'accounts', where })) as { id: number }[];
  // The consent is withdrawn on the site before the sign-in, so that the policy comes between the
  // password and the linked page.
  await site.control('write', { record: 'accounts', id, values: { policyaccepted: false } });
  await page.goto(fromOutside(await findReading(site)));
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  await page.getByRole('button', { name: 'I accept' }).click();
  await expect(reading(page)).toBeVisible();
});

test('who signs in for a link to a course of others sees what it offers', async ({ page, site }) => {
  const courses = (await site.control('read', { record: 'courses' })) as { id: number; fullname: string }[];
  const { id } = courses.find(({ fullname }) => fullname === 'History: Castles and towns')!;
  await page.goto(fromOutside(`${site.url}/course/view.php?id=${id}`));
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  await expect(page.locator('page-core-courses-course-preview')).toContainText("You can't join this course");
});

test('of several accounts the user chooses the one in which a link opens', async ({ page, site }) => {
  const url = await findReading(site);
  await page.goto('/');
  await storeTwoAccounts(page, site);

  await page.goto(fromOutside(url));
  await expect(page.getByText('Which account should open this link?')).toBeVisible();
  // A picture that could not be loaded has a natural width of 0; the assertion repeats until the
  // width differs.
  for (const picture of await page.locator('page-core-content-links-choose-site img').all()) {
    await expect(picture).not.toHaveJSProperty('naturalWidth', 0);
  }
  await expectAccessible(page);
  await page.getByRole('button', { name: TEACHER.name }).click();
  await typePassword(page, TEACHER.password);
  await expect(reading(page)).toBeVisible();
});

test('a link that comes in another tab opens in the one that has the app', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  // `void` makes the callback return nothing, as the window that `open` returns can't be passed
  // back to the test.
  await page.evaluate((address) => void open(address), fromOutside(await findReading(site)));
  await expect(reading(page)).toBeVisible();
});

test('a page with a link to the app cannot lead the app elsewhere later', async ({ page, context, baseURL }) => {
  const elsewhere = 'http://elsewhere.localhost/';
  // The made-up host is answered by the test itself, and the pattern also covers the later address
  // with `?again`.
  await context.route(`${elsewhere}**`, (route) => route.fulfill({ contentType: 'text/html', body: '<p>Log in</p>' }));
  await page.goto(elsewhere);
  const opening = page.waitForEvent('popup');
  // The window is stored as a property of the opening page, because the later `evaluate` call
  // can't see variables of this one.
  await page.evaluate((address) => Object.assign(window, { app: window.open(address) }), baseURL!);
  const app = await opening;
  await signIn(app);
  await page.evaluate((address) => {
    const { app } = window as unknown as { app: Window };
    app.location.href = address;
  }, `${elsewhere}?again`);
  // Success means that nothing happens, so there is no event to await. Without the pause the
  // address would be compared before a navigation had time to take effect.
  await app.waitForTimeout(500);
  expect(app.url()).toBe(`${baseURL}/`);
});

test('a link waits until the user has signed in again', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await endSession(site);
  const opening = page.waitForEvent('popup');
  await page.evaluate((address) => void open(address), fromOutside(await findReading(site)));
  // While an address comes in, the app takes no taps.
  const tab = await opening;
  // The second tab has to close by itself before the password is typed; the first tab must then
  // still know the link and open it.
  await expect.poll(() => tab.isClosed()).toBe(true);
  await typePassword(page, LEARNER.password);
  await expect(reading(page)).toBeVisible();
});
