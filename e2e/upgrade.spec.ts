/*
 * Plants the databases of the previous app in the browser, starts this app on top of them and
 * checks that accounts and pending downloads are taken over. The old records contain real tokens,
 * fetched from the test site by describeAccount, so the accounts can be used without a new
 * sign-in. leaveTwoAccounts has to run before the app first starts in that browser context.
 * Afterwards expectBothAccounts looks at the result through the screen, and readStores at what
 * remains of the old data.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { createHash } from 'node:crypto';
import type { SiteInfo } from '../contract/site';
import { type Account, LEARNER, TEACHER, dismiss, expectMainMenu, signIn } from './app';
import { type Site, expect, test } from './test';

/**
 * From the name of a database to its tables, and from a table to its records.
 */
type Stores = Record<string, Record<string, object[]>>;

const PICTURE = 'picture of the teacher';

/** What the previous app knew of an account, with a token that the site takes. */
async function describeAccount(page: Page, { url }: Site, { username, password }: Account) {
  // The function runs in the page and cannot see variables of the test, so address, name and
  // password are passed as an argument.
  const { login, infos } = await page.evaluate(
    async ([address, ...account]) => {
      const [name, secret] = account;
      const fields = new URLSearchParams({ username: name, password: secret, service: 'mobile_app' });
      const answer = await fetch(`${address}/login/token.php`, { method: 'POST', body: fields });
      const login: { token: string; privatetoken: string } = await answer.json();
      const headers = { 'content-type': 'application/json', authorization: `Bearer ${login.token}` };
      const body = JSON.stringify({ function: 'core_site_get_info', args: {} });
      const info = await fetch(`${address}/service/call`, { method: 'POST', body, headers });
      return { login, infos: (await info.json()) as SiteInfo };
    },
    [url, username, password],
  );
  // The id is the hash of address and user name with nothing between them. It also names the
  // database of the account and the folder of its downloads.
  const id = createHash('md5').update(`${url}${username}`).digest('hex');
  return { id, siteurl: url, ...login, infos, loggedout: false };
}

async function fillStores(page: Page, stores: Stores): Promise<void> {
  await page.evaluate(async (all) => {
    for (const [name, tables] of Object.entries(all)) {
      await new Promise<void>((resolve, reject) => {
        // An upgrade event comes only when the database is new or older than version 7, and tables
        // can be created only during that event. Success follows once the upgrade is complete, so
        // the records are stored by then.
        const opening = indexedDB.open(name, 7);
        opening.onerror = () => reject(opening.error);
        opening.onupgradeneeded = () => {
          for (const [table, records] of Object.entries(tables)) {
            const store = opening.result.createObjectStore(table, { autoIncrement: true });
            records.forEach((record) => store.add(record));
          }
        };
        opening.onsuccess = () => {
          // A connection left open would block a later upgrade or deletion of the database.
          opening.result.close();
          resolve();
        };
      });
    }
  }, stores);
}

/** Everything that is left in the stores of the previous app, as text. */
function readStores(page: Page): Promise<string> {
  return page.evaluate(async () => {
    // Databases that have been deleted do not appear here, so they add nothing to the result.
    const databases = (await indexedDB.databases()).filter(({ name }) => /^(QuorvelMobile|Site-.*)$/.test(name!));
    const contents = databases.map(async ({ name }) => {
      const settled = <Result>(request: IDBRequest<Result>) =>
        new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
      const database = await settled(indexedDB.open(name!));
      const tables = [...database.objectStoreNames];
      const transaction = database.transaction(tables);
      const records = await Promise.all(tables.map((table) => settled(transaction.objectStore(table).getAll())));
      database.close();
      return records.flat();
    });
    // Gives [] both when the databases are gone and when their tables are empty.
    return JSON.stringify((await Promise.all(contents)).flat());
  });
}

/** Leaves the stores of the previous app on the device, where this one has never started. */
async function leaveTwoAccounts(page: Page, site: Site) {
  // A plain file of the same origin gives access to its databases without running the app, which
  // would otherwise create its own first.
  await page.goto('/assets/config.json');
  const learner = await describeAccount(page, site, LEARNER);
  const teacher = await describeAccount(page, site, TEACHER);
  // The download belongs to the teacher while the learner is the current account, so the queue has
  // to be carried over for an account that is not open.
  const queued = { fileId: PICTURE, url: teacher.infos.userpictureurl, isexternalfile: false, links: [], sortorder: 1 };
  await fillStores(page, {
    QuorvelMobile: {
      config: [{ name: 'version_applied', value: 2015 }],
      sites: [learner, teacher],
      current_site: [{ id: 1, siteid: learner.id }],
      files_queue: [{ siteId: teacher.id, ...queued }],
    },
    [`Site-${learner.id}`]: { sync: [{ component: 'notes', id: 1, time: 5 }] },
    [`Site-${teacher.id}`]: { course_status: [{ id: 1, status: 'downloaded', downloadtime: 5 }] },
  });
  return { learner, teacher };
}

async function expectBothAccounts(page: Page): Promise<void> {
  await expectMainMenu(page);
  await page.getByText('Log out').click();
  await dismiss(page, 'Log out?', 'Log out');
  // An array of one pattern demands exactly one entry: the account just logged out is gone from
  // the list, and the other one is still there.
  await expect(page.locator('page-core-login-sites li')).toHaveText([/Marta Lindqvist/]);
}

test('the accounts of the previous app go on, with what was still to be downloaded @main', async ({ page, site }) => {
  const { learner, teacher } = await leaveTwoAccounts(page, site);
  await page.goto('/');
  await expectBothAccounts(page);
  const left = await readStores(page);
  expect(left).not.toContain(learner.token);
  expect(left).toBe('[]');
  // Runs in the page and reads the private file system of the origin, under sites, the id and
  // downloads.
  const listDownloads = async (id: string) => {
    const root = await navigator.storage.getDirectory();
    const folder = await (await root.getDirectoryHandle('sites')).getDirectoryHandle(id);
    const names: string[] = [];
    for await (const name of (await folder.getDirectoryHandle('downloads')).keys()) {
      names.push(name);
    }
    return names;
  };
  // Until the download begins, a folder may be missing and the look-up throws. The empty list in
  // its place keeps the poll going.
  await expect.poll(() => page.evaluate(listDownloads, teacher.id).catch(() => [])).toContain(PICTURE);

  await page.getByText('Marta Lindqvist').click();
  await expectMainMenu(page, TEACHER.name);
});

test('a table that cannot be read moves at the next start, beside what was stored meanwhile', async ({
  page,
  context,
  site,
  problems,
}) => {
  await leaveTwoAccounts(page, site);
  await page.close();
  const broken = await openBrokenPage(context);
  await broken.goto('/');
  // With the accounts unreadable, the app starts as if nobody had ever signed in.
  await expect(broken.getByRole('button', { name: 'Connect' })).toBeVisible();
  expect([...problems]).toEqual([expect.stringContaining('Error migrating table sites to sites:')]);
  // The expected message is taken out, so that what is gathered from here on stands by itself.
  problems.clear();
  // Stores an account in the new tables while the old table still waits, so the next start has to
  // bring both together.
  await signIn(broken);
  await broken.close();

  // The fault was planted in the other page alone, so this one reads the old table normally.
  const next = await context.newPage();
  await next.goto('/');
  await expectBothAccounts(next);
});

/** A page in which the accounts of the previous app cannot be read. */
async function openBrokenPage(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  // An init script runs before the scripts of the page, so the app never gets hold of the original
  // method.
  await page.addInitScript(() => {
    const { getAll } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.getAll = function (this: IDBObjectStore, ...query) {
      if (this.name === 'sites') {
        throw new Error('Unreadable');
      }
      // Other tables are read as usual, with the store itself passed on as this.
      return getAll.apply(this, query);
    };
  });
  return page;
}

test('an upgrade that is broken off goes on at the next start', async ({ page, site }) => {
  await leaveTwoAccounts(page, site);
  // Every new visit cuts off the one before it, at a different point of the upgrade. Waiting for
  // commit alone lets the pause begin as soon as the page starts to load.
  for (const moment of [50, 150, 300, 600]) {
    await page.goto('/', { waitUntil: 'commit' });
    await page.waitForTimeout(moment);
  }
  await page.goto('/');
  await expectBothAccounts(page);
  expect(await readStores(page)).toBe('[]');
});
