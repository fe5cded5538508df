import { type BrowserContext, type Page, chromium } from '@playwright/test';
import { mkdirSync, writeFileSync } from 'node:fs';
import { LEARNER, connect, dismiss, expectMainMenu, signIn, typeCredentials } from './app';
import { expect, test } from './test';

const NOT_STORED = 'CoreSitesProvider: The site was not stored DeviceError:';

/** The next start tries it again. */
const UPDATE_LATER = /^CoreUpdateManagerProvider: Error applying update .* storagefull$/;

/** A browser whose user lets no site keep data. */
const refusing = test.extend({
  context: async ({ launchOptions, baseURL, viewport, locale }, use, testInfo) => {
    const profile = testInfo.outputPath('profile');
    mkdirSync(`${profile}/Default`, { recursive: true });
    const preferences = { profile: { default_content_setting_values: { cookies: 2 } } };
    writeFileSync(`${profile}/Default/Preferences`, JSON.stringify(preferences));
    const context = await chromium.launchPersistentContext(profile, { ...launchOptions, baseURL, viewport, locale });
    await use(context);
    await context.close();
  },
});

/** The device does not keep the account. The user is told once, and then works in the app all the same. */
async function signInUnstored(page: Page, problem: string): Promise<void> {
  await connect(page);
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  await dismiss(page, problem);
  await expectMainMenu(page);
}

refusing('signs in in a browser that keeps nothing, and says so', async ({ page, problems }) => {
  await page.goto('/');
  await signInUnstored(page, "Your browser doesn't let the app keep anything");
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, 'Delete the account');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  expect([...problems]).toEqual([`${NOT_STORED} storagerefused`]);
  problems.clear();
});

/** Gives the app that many bytes on the device, or again as many as it likes. */
async function limitStorage(context: BrowserContext, page: Page, quotaSize?: number): Promise<void> {
  const devtools = await context.newCDPSession(page);
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize });
}

test('signs in on a full device, and stays signed in once there is room', async ({ page, context, problems }) => {
  await page.goto('/');
  await limitStorage(context, page, 1);
  await signInUnstored(page, 'Your device is full.');
  const others = [...problems].filter((problem) => !UPDATE_LATER.test(problem));
  expect(others).toEqual([`${NOT_STORED} storagefull`]);
  problems.clear();

  await limitStorage(context, page);
  await page.reload();
  await signIn(page);
  await limitStorage(context, page, 1);
  await page.reload();
  await expectMainMenu(page);
  await limitStorage(context, page);
  // The database engine reports what the app could not write meanwhile, such as a picture that it had just stored.
  expect([...problems].filter((problem) => !problem.includes('SQLITE_IOERR'))).toEqual([]);
  problems.clear();
});

test('tells that the browser blocked a window', async ({ page, site }) => {
  await site.control('configure', { name: 'typeoflogin', value: 2 });
  await page.addInitScript(() => (window.open = () => null));
  await page.goto('/');
  await connect(page);
  await dismiss(page, "You log in on the site's own page.");
  await dismiss(page, 'Your browser blocked the new window.');
});
