/*
 * Runs the storage services in a real browser and takes away what they stand on: the process, the
 * room on the device, the worker script, the file handles or the stored key. A test first opens
 * the page, then awaits the global platform inside evaluate and sends back plain values to
 * compare. Functions given to evaluate run in the browser, so they get constants and texts of the
 * test as arguments. Faults are put in before the call that is to meet them, and listeners before
 * the step that fires them.
 */
import { type Page, chromium, expect } from '@playwright/test';
import { test } from './test';

const MEGABYTE = 2 ** 20;

/** Overwrites a row and a file again and again, and tells each time that both were stored. */
async function keepWriting(page: Page, onStored: (round: number) => void): Promise<void> {
  // Puts a function on the window of the page that calls back into the test process.
  await page.exposeFunction('onStored', onStored);
  await page.evaluate(async (size) => {
    const { databases, files, secrets } = await platform;
    await databases.query('app', 'create table rounds (round integer, token text)');
    // The file comes before the row, so a row for a round means that its file was written too.
    // Round 12 fills the file with a megabyte of the digit 2; a mixture of two rounds next to each
    // other would show two digits.
    const store = async (round: number) => {
      await files.write('folder/file', String(round % 10).repeat(size));
      await databases.query('app', 'insert into rounds values (?, ?)', [
        round,
        await secrets.encrypt(`token ${round}`),
      ]);
      // Comes after both awaits, so a round is reported only once its file and its row were
      // acknowledged.
      await (globalThis as unknown as { onStored: typeof onStored }).onStored(round);
    };
    // The loop has no end. Without void and with an await, evaluate would not return and the test
    // could not go on to kill the browser.
    void (async () => {
      for (let round = 0; ; round++) {
        await store(round);
      }
    })();
  }, MEGABYTE);
}

// Lets the page write until the test has heard of round 6 or later, kills the browser in the
// middle of its work and reads the same profile with a second one.
test('a killed browser loses nothing that was acknowledged', async ({ launchOptions, baseURL }, testInfo) => {
  const profile = testInfo.outputPath('profile');
  // Both browsers get the same folder; an ordinary context would start the second one with empty
  // storage.
  const open = () => chromium.launchPersistentContext(profile, { ...launchOptions, baseURL });
  const context = await open();
  const [page] = context.pages();
  await page.goto('/');
  let stored = -1;
  await keepWriting(page, (round) => (stored = round));
  await expect.poll(() => stored, { timeout: 20_000 }).toBeGreaterThan(5);
  const devtools = await context.newCDPSession(page);
  // Listens before the crash is asked for, so that the event cannot be missed.
  const killed = context.waitForEvent('close');
  // The browser dies before it can answer, so the command is not awaited and its failure is
  // swallowed.
  devtools.send('Browser.crash').catch(() => {});
  // The first browser has to be gone before another one opens its profile.
  await killed;

  const next = await open();
  const [nextPage] = next.pages();
  await nextPage.goto('/');
  const found = await nextPage.evaluate(async () => {
    const { databases, files, secrets } = await platform;
    const rows = await databases.query('app', 'select * from rounds order by round');
    const text = await (await files.read('folder/file')).text();
    return {
      rounds: rows.map((row) => row['round']),
      lastToken: await secrets.decrypt(String(rows.at(-1)!['token'])),
      size: text.length,
      digits: new Set(text).size,
      files: await files.list('folder'),
    };
  });
  await next.close();
  // If round 7 was the last one reported, rows 0 to 7 make at least 8. There may be one more,
  // stored but not yet reported when the browser died, so the number is not compared exactly.
  expect(found.rounds.length).toBeGreaterThan(stored);
  // Rounds that equal their indexes have no gap and no duplicate. The last token shows that the
  // key survived as well, one digit at full size that the file comes whole from a single round,
  // and the list that no half-written file lies beside it.
  expect(found).toEqual({
    rounds: found.rounds.map((_, index) => index),
    lastToken: `token ${found.rounds.length - 1}`,
    size: MEGABYTE,
    digits: 1,
    files: [{ name: 'file', isFile: true }],
  });
});

test('a full device says so, keeps what it has and goes on when there is room', async ({ page, context, baseURL }) => {
  await page.goto('/');
  const devtools = await context.newCDPSession(page);
  // Without a size the command takes the override back and the usual quota holds again.
  const limit = (quotaSize?: number) =>
    devtools.send('Storage.overrideQuotaForOrigin', { origin: baseURL!, quotaSize });
  // Tries a replacement in a database that exists, a new database and a file at the same time. It
  // returns the problem of each, or an empty text, and then the first three characters of what is
  // stored.
  const write = () =>
    page.evaluate(async (size) => {
      const { databases, files } = await platform;
      const text = 'new'.repeat(size);
      // With allSettled one refusal does not hide the other two. The batch deletes before it
      // inserts, so finding the old row afterwards proves that the deletion was undone together
      // with the failed insert.
      const results = await Promise.allSettled([
        databases.batch('app', [['delete from notes'], ['insert into notes values (?)', [text]]]),
        databases.query('new', 'create table if not exists notes (text)'),
        files.write('note', text),
      ]);
      const [{ note }] = await databases.query('app', 'select substr(text, 1, 3) as note from notes');
      return {
        problems: results.map((result) => (result.status === 'rejected' ? result.reason.problem : '')),
        row: note,
        file: await (await files.read('note')).slice(0, 3).text(),
      };
    }, MEGABYTE);

  await page.evaluate(async () => {
    const { databases, files } = await platform;
    await databases.batch('app', [['create table notes (text)'], ["insert into notes values ('old')"]]);
    await files.write('note', 'old');
  });
  // One byte is less than what is already stored, so the old texts have to be written before this.
  await limit(1);
  const full = { problems: ['storagefull', 'storagefull', 'storagefull'], row: 'old', file: 'old' };
  expect(await write()).toEqual(full);
  // The second try meets the full device with services that have just started, not with ones that
  // already had their files open.
  await page.reload();
  expect(await write()).toEqual(full);
  await limit();
  // There is no reload before this, so the services have to recover by themselves after their
  // failures.
  expect(await write()).toEqual({ problems: ['', '', ''], row: 'new', file: 'new' });
});

test('a worker that could not be loaded is started again', async ({ page }) => {
  await page.goto('/');
  const refused = page.waitForEvent('requestfailed');
  // Aborts the first request alone; the next one for the same script goes through.
  await page.route('**/sql-worker', (route) => route.abort(), { times: 1 });
  // Not awaited yet, because the query stays open while its worker fails and is started again.
  const answer = page.evaluate(async () => (await platform).databases.query('app', 'select 1 as number'));
  // Makes sure that the failure took place; otherwise the answer would prove nothing.
  await refused;
  expect(await answer).toEqual([{ number: 1 }]);
});

test('the databases wait for files that the page before still holds, however the browser calls that', async ({
  page,
}) => {
  // Its source text is put in front of the worker script, so it may not use anything from outside
  // its own body.
  const refuseOnce = () => {
    const files = FileSystemFileHandle.prototype;
    const { createSyncAccessHandle } = files;
    files.createSyncAccessHandle = async () => {
      // Puts the real method back before it throws, so the second call succeeds.
      files.createSyncAccessHandle = createSyncAccessHandle;
      throw new DOMException('The object is in an invalid state.', 'InvalidStateError');
    };
  };
  await page.route('**/sql-worker', async (route) => {
    // This request is made by the test process, which need not resolve names under localhost as
    // the browser does, hence the numeric host.
    const response = await route.fetch({ url: route.request().url().replace('app.localhost', '127.0.0.1') });
    await route.fulfill({ response, body: `(${refuseOnce})();${await response.text()}` });
  });
  await page.goto('/');
  const rows = await page.evaluate(async () => (await platform).databases.query('app', 'select 1 as number'));
  expect(rows).toEqual([{ number: 1 }]);
});

test('what is saved after the browser has closed the files for good is stored all the same', async ({ page }) => {
  const save = (text: string) =>
    page.evaluate(async (note) => {
      const { databases } = await platform;
      // The insert is sent without waiting for the table, so it works only if queries run in the
      // order of their calls.
      await Promise.all([
        databases.query('app', 'create table if not exists notes (text)'),
        databases.query('app', 'insert into notes values (?)', [note]),
      ]);
      return (await databases.query('app', 'select text from notes')).map((row) => row['text']);
    }, text);
  await page.goto('/');
  await save('before');
  const worker = page.workers().find((worker) => worker.url().endsWith('sql-worker'))!;
  await worker.evaluate(() => {
    const { FileSystemSyncAccessHandle: Handle } = self as unknown as Record<string, { prototype: object }>;
    const refuse = () => {
      throw new DOMException('AccessHandle is closed', 'InvalidStateError');
    };
    // Changes the prototype, which reaches handles that are already open. A new worker has its own
    // globals, where these methods still work.
    Object.assign(Handle.prototype, { read: refuse, write: refuse, truncate: refuse, flush: refuse, getSize: refuse });
  });
  // The earlier row has to be there too, so starting with an empty database would not pass.
  expect(await save('after')).toEqual(['before', 'after']);
});

test('files are listed, measured, moved and deleted, and stay in their folder', async ({ page }) => {
  await page.goto('/');
  const seen = await page.evaluate(async () => {
    const { files } = await platform;
    const look = async () => ({
      names: (await files.list('site')).map(({ name }) => name).sort(),
      size: await files.size('site'),
    });
    // Twenty files of 5 bytes give the 100 that are expected for the whole folder, nested files
    // included.
    const paths = Array.from({ length: 20 }, (_, index) => `site/downloads/${index}`);
    await Promise.all(paths.map((path) => files.write(path, '12345')));
    const written = await look();
    await files.write('site/report', 'old');
    // The target exists, so the move has to replace it: the report then holds 5 bytes instead of
    // "old".
    await files.move('site/downloads/0', 'site/report');
    await files.delete('site/downloads');
    // Deleting a folder that is already gone must not fail.
    await files.delete('site/downloads');
    const moved = { ...(await look()), report: await (await files.read('site/report')).text() };
    const missing = await files.read('site/downloads/1').catch(({ name }) => name);
    // An empty path, the folder itself, an absolute path, two ways upwards and an empty part
    // between slashes.
    const outside = ['', '.', '/site', 'site/..', 'site/../other', 'site//report'];
    const writes = await Promise.allSettled(outside.map((path) => files.write(path, 'text')));
    const traces: string[] = [];
    // Lists the root of the browser's private file system, where a refused write or a leftover
    // temporary file would show.
    for await (const name of (await navigator.storage.getDirectory()).keys()) {
      traces.push(name);
    }
    return { written, moved, missing, refused: writes.map(({ status }) => status), traces };
  });
  expect(seen).toEqual({
    written: { names: ['downloads'], size: 100 },
    moved: { names: ['report'], size: 5, report: '12345' },
    missing: 'NotFoundError',
    refused: Array(6).fill('rejected'),
    traces: ['site'],
  });
});

test('a text that is replaced again and again can be read all the time', async ({ page }) => {
  await page.goto('/');
  const texts = await page.evaluate(async () => {
    const { files } = await platform;
    const texts = ['0'];
    await files.write('text', texts[0]);
    // Both loops run on one thread and take turns at their awaits, so a plain variable is enough
    // to end the reading.
    let isDone = false;
    const write = async () => {
      for (let round = 1; round <= 100; round++) {
        await files.write('text', String(round));
      }
      isDone = true;
    };
    const writing = write();
    while (!isDone) {
      texts.push(await files.readText('text'));
    }
    await writing;
    return texts;
  });
  // Reads may repeat a text or skip some, but not go back. A half-written 10 would read as 9, 1,
  // 10 and be sorted differently.
  expect(texts).toEqual(texts.toSorted((a, b) => Number(a) - Number(b)));
});

/** Whether code in the page could send the key away. */
const isKeyOpen = (page: Page) =>
  page.evaluate(async () => {
    const settled = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const database = await settled(indexedDB.open('secrets'));
    const key: CryptoKey = await settled(database.transaction('keys').objectStore('keys').get('main'));
    // A connection left open would hold up the deletion of this database later in the test.
    database.close();
    return key.extractable;
  });

test('two first uses make one key, which stays in the browser, and without it a text is empty', async ({
  page,
  context,
}) => {
  const other = await context.newPage();
  await Promise.all([page.goto('/'), other.goto('/')]);
  const encrypt = (tab: Page) => tab.evaluate(async () => (await platform).secrets.encrypt('token'));
  // Both tabs share one profile and have no key yet. If each kept a key of its own, one of the two
  // texts could not be decrypted below.
  const encrypted = await Promise.all([encrypt(page), encrypt(other)]);
  const decrypt = () =>
    page.evaluate(async (texts) => {
      const { secrets } = await platform;
      return Promise.all(texts.map((text) => secrets.decrypt(text)));
    }, encrypted);

  // Starts the services anew, so the key has to come from the database and not from memory.
  await page.reload();
  expect(await decrypt()).toEqual(['token', 'token']);
  expect(await isKeyOpen(page)).toBe(false);
  // The void keeps the request object, which cannot be sent to the test, out of the result.
  await page.evaluate(() => void indexedDB.deleteDatabase('secrets'));
  await page.reload();
  expect(await decrypt()).toEqual(['', '']);
});
