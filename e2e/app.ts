import type { Locator, Page } from '@playwright/test';
import type { UploadAnswer } from '../contract/common';
import type { ControlParameters } from '../site/control';
import { DEMO_ACCOUNTS } from '../site/demo-accounts';
import { OFFLINE, type Site, expect, test } from './test';

export interface Account {
  readonly username: string;
  readonly password: string;
  readonly name: string;
}

export const LEARNER: Account = { ...DEMO_ACCOUNTS.learner, name: 'Lena Hoffmann' };
export const TEACHER: Account = { ...DEMO_ACCOUNTS.teacher, name: 'Marta Lindqvist' };

export async function connect(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Connect' }).click();
}

export async function typeCredentials(page: Page, username: string, password: string): Promise<void> {
  await page.getByLabel('Username').fill(username);
  await typePassword(page, password);
}

export async function typePassword(page: Page, password: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
}

/** From the site page to the main menu. */
export async function signIn(page: Page, { username, password, name }: Account = LEARNER): Promise<void> {
  await connect(page);
  await typeCredentials(page, username, password);
  await expectMainMenu(page, name);
  await waitForStoredSession(page);
}

/** Ends on the More page, which names the account. */
export async function expectMainMenu(page: Page, name = LEARNER.name): Promise<void> {
  await page.getByRole('tab', { name: 'More' }).click();
  await expect(page.locator('page-core-mainmenu-more').getByText(name)).toBeVisible();
}

/** From the main menu to one of its entries: the first ones have a tab, the others a row on the More page. */
export async function openMenuEntry(page: Page, name: string): Promise<void> {
  await page.getByRole('tab', { name: 'More' }).click();
  const row = page.locator('page-core-mainmenu-more').getByRole('button', { name });
  await page.getByRole('tab', { name }).or(row).click();
}

/** From the main menu to the list of courses. */
export async function openCourses(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Overview' }).click();
  await page.getByRole('tab', { name: 'Courses', exact: true }).click();
}

/** From the main menu to a course. */
export async function openCourse(page: Page, name: string): Promise<void> {
  await openCourses(page);
  await page.locator('core-courses-course-progress').getByRole('button', { name }).first().click();
  await expect(page.locator('page-core-course-section core-course-format').first()).toBeVisible();
}

/** From the main menu to an activity. */
export async function openActivity(page: Page, course: string, name: string): Promise<void> {
  await openCourse(page, course);
  const row = page.locator('core-course-module').getByRole('button', { name }).first();
  // The last rows of a long course are drawn as the user comes near them.
  await expect(async () => {
    await page.locator('core-course-module:visible').last().scrollIntoViewIfNeeded();
    await expect(row).toBeVisible({ timeout: 100 });
  }).toPass();
  await row.click();
}

/** Ends the tokens of the account, as the site does when its password changes. */
export async function endSession(site: Site, { username }: Account = LEARNER): Promise<void> {
  const accounts = (await site.control('accounts', {})) as { id: number; username: string }[];
  const userid = accounts.find((account) => account.username === username)!.id;
  await site.control('expire', { userid, what: 'token' });
}

/** Ends the session for one function only. Of a real end, what the app asks by itself would often hear first. */
export async function endSessionFor(site: Site, name: ControlParameters<'fail'>['function'], times = 1): Promise<void> {
  await site.control('fail', { function: name, kind: 'session', error: 'Your session has ended.', times });
}

/** From any page of the account to the list of accounts. */
export async function leave(page: Page, site: Site, account = LEARNER): Promise<void> {
  await endSession(site, account);
  await page.reload();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('button', { name: 'Add' })).toBeVisible();
}

/** From the site page to the list of accounts, on which the learner and the teacher stand then. */
export async function storeTwoAccounts(page: Page, site: Site): Promise<void> {
  await signIn(page);
  await leave(page, site);
  await page.getByRole('button', { name: 'Add' }).click();
  await signIn(page, TEACHER);
  await leave(page, site, TEACHER);
}

/** Uploads files with these texts, by their names, in the name of the account. */
export function uploadFiles(
  page: Page,
  { url }: Site,
  { username, password }: Account,
  texts: Readonly<Record<string, string>>,
): Promise<UploadAnswer> {
  return page.evaluate(
    async ([site, login, contents]) => {
      const post = async (address: string, body: BodyInit, headers?: HeadersInit) =>
        (await fetch(site + address, { method: 'POST', body, headers })).json();
      const { token } = await post('/login/token.php', new URLSearchParams(login));
      const form = new FormData();
      for (const [name, text] of Object.entries(contents)) {
        // The site believes what it is told.
        const type = name.endsWith('.json') ? 'application/json' : '';
        form.append('file', new File([text], name, { type }));
      }
      return post('/service/upload', form, { authorization: `Bearer ${token}` });
    },
    [url, { username, password, service: 'mobile_app' }, texts] as const,
  );
}

/** Closes the dialog that shows the text. */
export async function dismiss(page: Page, text: string | RegExp, button = 'OK'): Promise<void> {
  const dialog = page.getByRole('alertdialog').filter({ hasText: text });
  await dialog.getByRole('button', { name: button }).click();
  await expect(dialog).toBeHidden();
}

/** Until then pages get no files of this device. */
export async function waitForServiceWorker(page: Page): Promise<void> {
  await page.evaluate(() => navigator.serviceWorker.ready);
}

/** Until then the app needs the network to start. */
export async function waitForOfflineCopy(page: Page): Promise<void> {
  expect(test.info().tags, `Add ${OFFLINE} to the title of this test`).toContain(OFFLINE);
  await waitForServiceWorker(page);
}

/** The main menu shows a moment before the account is stored. Until then a reload forgets it. */
export async function waitForStoredSession(page: Page): Promise<void> {
  await expect.poll(() => hasStoredSession(page)).toBe(true);
}

export function hasStoredSession(page: Page): Promise<boolean> {
  const isStored = async () => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('sites');
    return (await folder.getFileHandle('session')).getFile().then(({ size }) => size > 0);
  };
  return page.evaluate(isStored).catch(() => false);
}

/** Pulls the page down from below its header, or from further down when a picture stands there, which would be dragged. */
export async function pullToRefresh(page: Page, from = 90): Promise<void> {
  await expect(page.locator('.refresher-active')).toHaveCount(0);
  await page.evaluate(() => {
    const mark = () => (document.documentElement.dataset['refreshed'] = 'yes');
    delete document.documentElement.dataset['refreshed'];
    document.addEventListener('ionRefresh', mark, { once: true, capture: true });
  });
  // Until the refresher has loaded, a pull does nothing but mark text, which scrolls the page at the lower edge.
  await expect(async () => {
    await page.evaluate(() => {
      getSelection()?.empty();
      document.querySelectorAll('ion-content').forEach((content) => void content.scrollToTop());
    });
    await page.mouse.move(200, from);
    await page.mouse.down();
    await page.mouse.move(200, from + 410, { steps: 20 });
    await page.mouse.up();
    await expect(page.locator('html[data-refreshed]')).toHaveCount(1, { timeout: 1000 });
  }).toPass();
  expect(await page.evaluate(() => String(getSelection()))).toBe('');
}

/** Taps each place once it is in sight. The browser takes them for a quick series, however busy this machine is. */
export async function drum(page: Page, places: readonly Locator[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  let timestamp = Date.now() / 1000;
  for (const place of places) {
    await expect(place).toBeInViewport();
    const { x, y, width, height } = (await place.boundingBox())!;
    const tap = { x: x + width / 2, y: y + height / 2, button: 'left', clickCount: 1, timestamp } as const;
    await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...tap });
    await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...tap });
    timestamp += 0.2;
  }
}

/** With a finger, which scrolls the page unless something else takes it. */
export async function swipe(page: Page, from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: points });
  await touch('touchStart', [from]);
  for (let step = 1; step <= 10; step++) {
    const part = step / 10;
    await touch('touchMove', [{ x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }]);
  }
  await touch('touchEnd', []);
}

/** What waits makes room for what the site has of it: so many stand there, and never more. */
export async function expectSentOnce(written: Locator, count = 1): Promise<void> {
  let texts: string[];
  do {
    texts = await written.allTextContents();
    expect(texts.length).toBeLessThanOrEqual(count);
  } while (texts.length < count || texts.some((text) => text.includes('Not sent yet')));
}
