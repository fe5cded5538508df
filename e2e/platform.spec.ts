/*
 * Tests the app against a browser or device that does not cooperate: no storage allowed, a full
 * disk, blocked windows, foreign frames, too many cookies and a sudden end. Most of these
 * conditions are set up from outside, through browser settings, DevTools commands or intercepted
 * requests, and the app is then used as a person would. Where storage fails, the tests also
 * compare the collected problems with the ones expected and then clear them. Further tests look at
 * what is left on the device after an account is deleted, or after the browser dies.
 */
import { type BrowserContext, type Page, chromium } from '@playwright/test';
import { mkdirSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { findBrowser } from '../scripts/install.js';
import {
  LEARNER,
  connect,
  dismiss,
  expectMainMenu,
  openActivity,
  signIn,
  typeCredentials,
  waitForOfflineCopy,
} from './app';
import { expect, test } from './test';

const NOT_STORED = 'CoreSitesProvider: The site was not stored DeviceError:';

/** The next start tries it again. */
const UPDATE_LATER = /^CoreUpdateManagerProvider: Error applying update .* storagefull$/;

/** A browser whose user lets no site keep data. Only the one with windows has settings for that. */
const refusing = test.extend({
  // Replaces the context of the test, so the page handed to it also comes from this browser.
  context: async ({ launchOptions, baseURL, viewport, locale }, use, testInfo) => {
    const profile = testInfo.outputPath('profile');
    mkdirSync(`${profile}/Default`, { recursive: true });
    const preferences = { profile: { default_content_setting_values: { cookies: 2 } } };
    // The browser reads its settings as it starts, so the file has to be in the profile folder
    // before the launch.
    writeFileSync(`${profile}/Default/Preferences`, JSON.stringify(preferences));
    const executablePath = findBrowser('chromium');
    const options = { ...launchOptions, executablePath, baseURL, viewport, locale };
    const context = await chromium.launchPersistentContext(profile, options);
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
  await dismiss(page, 'Log out?', 'Log out');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // The whole list is compared, so one problem more than the expected one fails the test as well.
  expect([...problems]).toEqual([`${NOT_STORED} storagerefused`]);
  problems.clear();
});

refusing(
  'what a browser does not keep comes from the site, and what it does not take is said to be lost',
  async ({ page, problems }) => {
    await page.goto('/');
    await signInUnstored(page, "Your browser doesn't let the app keep anything");
    await openActivity(page, 'Biology', 'Map of the pond');
    const map = page.locator('addon-mod-resource-index img');
    // The picture has a width once it has been loaded and decoded, which shows that it reached the
    // page although nothing was stored.
    await expect.poll(() => map.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
    await openActivity(page, 'Mathematics', 'Angles and heights');
    const file = page.waitForEvent('download');
    await page.getByRole('button', { name: 'Open the file' }).click();
    expect((await file).suggestedFilename()).toBe('Angles and heights.pdf');
    // Latin-1 maps each byte to one character, so a binary file can be searched for the mark at
    // its start.
    expect(await readFile(await (await file).path(), 'latin1')).toMatch(/^%PDF/);

    await openActivity(page, 'Biology', 'Pond diary');
    await page.getByRole('button', { name: 'Start a discussion' }).click();
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Add a file' }).click();
    await page.getByRole('button', { name: 'Choose a file' }).click();
    // The file is made in memory. The browser hands it to the page, but the app cannot keep a copy
    // of it and has to say so.
    await (await chooser).setFiles([{ name: 'pond.txt', mimeType: 'text/plain', buffer: Buffer.from('A pond') }]);
    await dismiss(page, "“pond.txt” couldn't be read, so nothing was uploaded.");
    // The failed file must not stay in the list as if it were attached.
    await expect(page.locator('core-local-file')).toHaveCount(0);
    expect([...problems]).toEqual([`${NOT_STORED} storagerefused`]);
    problems.clear();
  },
);

/** Gives the app that many bytes on the device, or again as many as it likes. */
async function limitStorage(context: BrowserContext, page: Page, quotaSize?: number): Promise<void> {
  const devtools = await context.newCDPSession(page);
  // The limit counts for the origin of the page's present address, so the page must have opened
  // the app first. Leaving the size out lifts the limit.
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize });
}

test('signs in on a full device, and stays signed in once there is room', async ({ page, context, problems }) => {
  await page.goto('/');
  await limitStorage(context, page, 1);
  await signInUnstored(page, 'Your device is full.');
  // An update of the stored data may fail on the full device too. Those messages are set aside, as
  // they may or may not occur.
  const others = [...problems].filter((problem) => !UPDATE_LATER.test(problem));
  expect(others).toEqual([`${NOT_STORED} storagefull`]);
  problems.clear();

  // With room again, the reload asks for a sign-in, because the first account was never stored.
  // This second one is.
  await limitStorage(context, page);
  await page.reload();
  await signIn(page);
  // The device is full once more, but the account is already on it: the main menu has to appear
  // without another sign-in.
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
  // A browser that blocks a window returns null from this call. The replacement is set before the
  // app loads, so the app never meets the real one.
  await page.addInitScript(() => (window.open = () => null));
  await page.goto('/');
  await connect(page);
  await dismiss(page, "You log in on the site's own page.", 'Open in browser');
  await dismiss(page, 'Your browser blocked the new window.');
});

/** The files of the app in which the text stands. */
function findTraces(page: Page, text: string): Promise<string[]> {
  // This function runs inside the page, where the private files of the origin can be reached. It
  // goes down into each folder and reads each file as text, so a name is also found within a
  // database file, as long as it is stored as plain text.
  return page.evaluate(async (wanted) => {
    const search = async (folder: FileSystemDirectoryHandle): Promise<string[]> => {
      const found: string[] = [];
      for await (const entry of folder.values()) {
        if (entry instanceof FileSystemDirectoryHandle) {
          found.push(...(await search(entry)));
        } else if ((await (await (entry as FileSystemFileHandle).getFile()).text()).includes(wanted)) {
          found.push(entry.name);
        }
      }
      return found;
    };
    return search(await navigator.storage.getDirectory());
  }, text);
}

test('once an account is deleted nothing on the device tells whose it was', async ({ page }) => {
  // There the databases are closed.
  const beside = '/assets/config.json';
  await page.goto('/');
  await signIn(page);
  await page.goto(beside);
  // The name has to be found while the account exists. Without this, finding nothing at the end
  // could just mean that the search does not work.
  expect(await findTraces(page, LEARNER.name)).not.toEqual([]);
  await page.goto('/');
  await expectMainMenu(page);
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, 'Log out?', 'Log out');
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // Leaving the app again lets go of its files before they are read.
  await page.goto(beside);
  expect(await findTraces(page, LEARNER.name)).toEqual([]);
});

test('other pages can neither frame the app nor open addresses in it', async ({ page, site, baseURL, appPort }) => {
  const outside = `${site.url}/outside`;
  // The first frame gets the app as it is deployed, the second a copy stripped of its headers, so
  // that each of the two defences is tested by itself.
  const frames = `<iframe src="${baseURL}/"></iframe><iframe src="${baseURL}/open?url=x"></iframe>`;
  await page.route(outside, (route) => route.fulfill({ contentType: 'text/html', body: frames }));
  // As from a server that does not send what the deployment asks for.
  await page.route('**/open?url=x', async (route) => {
    // Fetches the page from the local server, and passes on its body and type alone.
    const response = await route.fetch({ url: `http://127.0.0.1:${appPort}` });
    await route.fulfill({ contentType: 'text/html', body: await response.text() });
  });
  await page.goto(outside);
  // The main frame comes first in the list, then the two frames in the order in which they stand
  // in the page.
  const [, refused, empty] = page.frames();
  await expect(empty.getByText('The app does not run inside other pages')).toBeVisible();
  expect(refused.url()).toContain('chrome-error');
});

test('cookies that packages have set for the domain do not lock the app out @offline', async ({
  page,
  context,
  baseURL,
}) => {
  await page.goto('/');
  await waitForOfflineCopy(page);
  const { hostname } = new URL(baseURL!);
  // Takes off the first label and keeps the dot: a host a.b.c gives .b.c, the domain it shares
  // with its neighbours.
  const above = hostname.replace(/^[^.]+/, '');
  const fill = (domain: string) =>
    context.addCookies(
      Array.from({ length: 20 }, (_, index) => ({ name: `c${index}`, value: 'x'.repeat(4000), domain, path: '/' })),
    );
  // Each call adds 20 cookies of 4000 characters, so the two together make requests carry about
  // 160,000, far more than a server takes in headers.
  await fill(`.${hostname}`);
  await fill(above);
  // 431 means that the header fields are too large. It proves that the server really turns
  // requests away before the recovery is tested.
  expect(await page.evaluate(async () => (await fetch('/new-version')).status)).toBe(431);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // The app has to have come up from its offline copy and removed the cookies, those of the wider
  // domain included.
  expect(await context.cookies()).toEqual([]);
  // One small cookie of the same domain does no harm, and has to survive a reload.
  await context.addCookies([{ name: 'theme', value: 'dark', domain: above, path: '/' }]);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  expect(await context.cookies()).toMatchObject([{ name: 'theme' }]);
});

test('keeps the chosen language when the browser is ended at once', async ({ launchOptions, baseURL }, testInfo) => {
  const open = async () => {
    // Both starts use the same profile folder, so the second finds what the first one had written
    // by the time it ended.
    const context = await chromium.launchPersistentContext(testInfo.outputPath('profile'), {
      ...launchOptions,
      baseURL,
      locale: 'en-GB',
    });
    const [page] = context.pages();
    await page.goto('/');
    return { context, page };
  };
  const first = await open();
  await connect(first.page);
  await first.page.getByLabel('Language').selectOption('Español');
  await expect(first.page.getByRole('button', { name: 'Iniciar sesión', exact: true })).toBeVisible();
  // The wait for the end is set up before the crash, which may come at once.
  const ended = first.context.waitForEvent('close');
  const devtools = await first.context.newCDPSession(first.page);
  // The browser dies before it can answer, so the command is not awaited and its failure is
  // swallowed.
  void devtools.send('Browser.crash').catch(() => {});
  await ended;

  const { context, page } = await open();
  // The browser still asks for English, so a Spanish button can come only from the language that
  // was kept.
  await expect(page.getByRole('button', { name: 'Conectar' })).toBeVisible();
  await context.close();
});
