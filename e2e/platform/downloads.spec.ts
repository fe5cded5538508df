/*
 * Exercises the file functions of the platform in a real browser: downloads, deletion of folders
 * and unpacking of archives. A small local server, started for each test, sends either slow files
 * of a requested size or archives that the test has put in a map beforehand. The work itself runs
 * inside the page, where a global promise gives access to the files; failures are turned into
 * names there, as they are easier to compare outside. Tests with a storage limit launch a browser
 * with a profile on disk.
 */
import { type Page, chromium, expect } from '@playwright/test';
import { strToU8, zipSync } from 'fflate';
import { type Server, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { test as base } from './test';

const MEGABYTE = 2 ** 20;

/** Where the files come from: "/5" has as many megabytes and takes its time, any other path is one of the archives. */
const test = base.extend<{ archives: Map<string, Uint8Array>; server: string }>({
  archives: async ({}, use) => use(new Map()),
  // The server reads the map at each request, so a test may fill it after the server has started,
  // but before it asks for the file.
  server: async ({ archives }, use) => {
    const server: Server = createServer(async ({ url = '' }, response) => {
      const archive = archives.get(url);
      // For "/5" the number after the slash gives 5 megabytes. An archive has its own length.
      const size = archive ? archive.length : Number(url.slice(1)) * MEGABYTE;
      // The server has another port than the app and so another origin, hence the permission to
      // read. The announced length allows progress to be told.
      response.writeHead(200, { 'access-control-allow-origin': '*', 'content-length': size });
      // One megabyte goes out about every 20 milliseconds, so "/500" takes at least 10 seconds and
      // is surely unfinished when a test interferes. The loop stops once the client has gone.
      for (let sent = 0; !archive && sent < size && !response.destroyed; sent += MEGABYTE) {
        response.write(Buffer.alloc(MEGABYTE, 1));
        await pause(20);
      }
      response.end(archive);
    });
    // Port 0 lets the system pick a free one, which the address below then tells.
    await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
    await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
    // Connections still open would keep the server from closing, so they are cut first.
    server.closeAllConnections();
    server.close();
  },
});

test('a download tells its progress, and ends when its folder is deleted', async ({ page, server }) => {
  await page.goto('/');
  const seen = await page.evaluate(async (address) => {
    const { files } = await platform;
    const parts: number[] = [];
    const { size } = await files.download({ address: `${address}/20` }, 'site/whole', (part) => parts.push(part));
    // The failure is caught at once and becomes its name, so it is not reported as unhandled while
    // the test goes on.
    const stopped = files.download({ address: `${address}/500` }, 'site/folder/file').catch(({ name }) => name);
    // More than there are workers: the last ones have not begun yet.
    const waiting = Array.from({ length: 5 }, (_, index) =>
      files.download({ address: `${address}/500` }, `site/folder/${index}`).catch(({ name }) => name),
    );
    // Gives the first downloads time to get under way, so the deletion meets running ones as well
    // as waiting ones.
    await new Promise((resolve) => setTimeout(resolve, 500));
    await files.delete('site/folder');
    const names = (await files.list('site')).map(({ name }) => name);
    return { size, parts, ended: await Promise.all([stopped, ...waiting]), names };
  }, server);
  // Six names are the first download and the five after it. The file beside the folder has to be
  // left alone.
  expect(seen).toMatchObject({ size: 20 * MEGABYTE, ended: Array(6).fill('AbortError'), names: ['whole'] });
  expect(seen.parts.length).toBeGreaterThan(2);
  // Sorting must change nothing, which means that the reported progress never goes back.
  expect(seen.parts).toEqual(seen.parts.toSorted((a, b) => a - b));
});

test('files that may come from anywhere keep no other one waiting', async ({ page, server }) => {
  await page.goto('/');
  const size = await page.evaluate(async (address) => {
    const { files } = await platform;
    // More than there are workers.
    const slow = Array.from({ length: 5 }, (_, index) =>
      files.download({ address: `${address}/500`, largest: 2 ** 30 }, `slow/${index}`).catch(() => {}),
    );
    const ended = Promise.race(slow);
    // The small file races against the first of the slow ones to end. If it had to wait for one of
    // them, the race would give undefined and the size would be 0.
    const { size = 0 } = (await Promise.race([files.download({ address: `${address}/2` }, 'site/file'), ended])) ?? {};
    // Ends the slow downloads, which would otherwise run on for seconds.
    await files.delete('slow');
    return size;
  }, server);
  expect(size).toBe(2 * MEGABYTE);
});

test('a folder is deleted although files keep coming, and others delete parts of it', async ({
  page,
  server,
  archives,
}) => {
  archives.set('/picture', strToU8('a picture'));
  await page.goto('/');
  const ended = await page.evaluate(async (address) => {
    const { files } = await platform;
    const ended: string[] = [];
    // The outcome depends on timing, so it is tried ten times over.
    for (let round = 0; round < 10; round++) {
      let isDeleted = false;
      const keepComing = async (folder: string) => {
        // Each turn downloads one file and writes another, both into a new folder, and then lets
        // other work run. Failures are noted, and the loop goes on until the deletions are over.
        for (let count = 0; !isDeleted; count++) {
          const path = `${folder}/${count}/picture`;
          await files.download({ address: `${address}/picture` }, path).catch(({ name }) => ended.push(name));
          await files.write(`${folder}/${count}/text`, 'text').catch(({ name }) => ended.push(name));
          await new Promise((resolve) => setTimeout(resolve));
        }
      };
      const coming = ['site/a', 'site/b', 'site/c'].map(keepComing);
      await new Promise((resolve) => setTimeout(resolve, 50));
      // The three deletions overlap: the middle one takes the parent folder while the others
      // remove parts of it. None may fail because another was faster.
      const outcomes = await Promise.allSettled(['site/a', 'site', 'site/b'].map((path) => files.delete(path)));
      isDeleted = true;
      ended.push(...outcomes.map((outcome) => (outcome.status === 'rejected' ? outcome.reason.name : 'deleted')));
      // The loops of this round have to end first, as the next one uses the same folders.
      await Promise.all(coming);
    }
    return ended;
  }, server);
  // Both names have to occur and no other may: each deletion succeeds, and a file caught by one is
  // told that it was aborted.
  expect(new Set(ended)).toEqual(new Set(['deleted', 'AbortError']));
});

test('a download that fills the device says so, and leaves only what was there', async ({
  launchOptions,
  baseURL,
  server,
}, testInfo) => {
  // Files of a private window are in memory, and know no limit.
  const context = await chromium.launchPersistentContext(testInfo.outputPath('profile'), { ...launchOptions, baseURL });
  const [page] = context.pages();
  await page.goto('/');
  const devtools = await context.newCDPSession(page);
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: baseURL!, quotaSize: 30 * MEGABYTE });
  const full = await page.evaluate(async (address) => {
    const { files } = await platform;
    await files.write('site/old', 'old');
    const parts: number[] = [];
    // Success and failure both end up in the same place, as the caught error takes the place of
    // the result. A download that succeeded would have no problem to show.
    const { problem } = await files
      .download({ address: `${address}/200` }, 'site/next', (part) => parts.push(part))
      .catch((error) => error);
    const names: string[] = [];
    // Reads the folder directly and not through the platform's own list, so a leftover partial
    // file would show here under whatever name it has.
    for await (const name of (await (await navigator.storage.getDirectory()).getDirectoryHandle('site')).keys()) {
      names.push(name);
    }
    // Progress above zero proves that the download ran into the limit on its way, and was not
    // refused at the start.
    return { problem, names, hadBegun: parts.some((part) => part > 0) };
  }, server);
  await context.close();
  expect(full).toEqual({ problem: 'storagefull', names: ['old'], hadBegun: true });
});

/** `room` is what the device needed of it meanwhile. */
const unpack = (page: Page, server: string, name: string) =>
  page.evaluate(
    async ([address, archive]) => {
      const { files } = await platform;
      await files.download({ address: address + archive }, 'archive');
      let room = 0;
      // Usage is measured after the download, so the archive itself does not count as room needed
      // for unpacking.
      const { usage: before = 0 } = await navigator.storage.estimate();
      // Samples the usage as often as the browser allows and keeps the highest rise, since files
      // removed again would no longer show at the end.
      const watching = setInterval(async () => {
        room = Math.max(room, (await navigator.storage.estimate()).usage! - before);
      });
      // Gives the size on success. On failure it gives the problem of the error or, when there is
      // none, its name, such as "ArchiveError".
      const size = await files.extract('archive', 'package').catch(({ name, problem = name }) => problem);
      clearInterval(watching);
      const names = (await files.list('package')).map((entry) => entry.name).sort();
      return { size, names, room };
    },
    [server, name],
  );

test('an archive is unpacked with all its folders, and a bad one leaves nothing', async ({
  page,
  server,
  archives,
}) => {
  const text = 'A page of text. '.repeat(500);
  const names = [
    'index.html',
    'a/b/c.txt',
    'a/ümlaut.txt',
    ...Array.from({ length: 600 }, (_, index) => `many/${index}`),
  ];
  archives.set('/good', zipSync(Object.fromEntries(names.map((name) => [name, strToU8(text + name)]))));
  // The second entry points to a place above the folder it is unpacked into.
  archives.set('/climbs', zipSync({ 'a.txt': strToU8('a'), '../../out.txt': strToU8('out') }));
  // The same name stands for a file and for a folder, which cannot both exist.
  archives.set('/twice', zipSync({ a: strToU8('a'), 'a/b.txt': strToU8('b') }));
  // Without its first 500 bytes, the positions in the list at the end of the archive no longer
  // fit.
  archives.set('/cut', archives.get('/good')!.slice(500));
  archives.set('/text', strToU8(text));
  archives.set('/deep', zipSync({ [`${'a/'.repeat(1000)}a`]: strToU8('a') }));
  // Each of the 603 names gets 40 nested folders of its own, which makes more than 24,000 folders
  // for tiny files.
  archives.set(
    '/many',
    zipSync(Object.fromEntries(names.map((name) => [`${name}/${'a/'.repeat(40)}a`, strToU8('a')]))),
  );
  await page.goto('/');
  // Counted in bytes and not in letters, as the "ü" in one of the names takes two.
  const size = names.reduce((sum, name) => sum + strToU8(text + name).length, 0);
  expect(await unpack(page, server, '/good')).toMatchObject({ size, names: ['a', 'index.html', 'many'] });
  const read = async (path: string) => (await (await platform).files.read(`package/${path}`)).text();
  for (const name of ['a/b/c.txt', 'many/599']) {
    expect(await page.evaluate(read, name)).toBe(text + name);
  }
  for (const name of ['/climbs', '/twice', '/cut', '/text', '/deep', '/many']) {
    // The good archive was unpacked into the same folder before, so an empty list also means that
    // nothing of it remains.
    expect(await unpack(page, server, name), name).toMatchObject({ size: 'ArchiveError', names: [] });
  }
});

/** Changes what the list of files at the end of the archive says of each one. */
function rewrite(archive: Uint8Array, change: (entry: DataView, index: number) => void): Uint8Array {
  const copy = archive.slice();
  const view = new DataView(copy.buffer);
  // The closing record of an archive without a comment is 22 bytes long. Six bytes before its end
  // stands where the list of files begins, and twelve before it the number of entries.
  let at = view.getUint32(copy.length - 6, true);
  for (let index = 0; index < view.getUint16(copy.length - 12, true); index++) {
    change(new DataView(copy.buffer, at), index);
    // An entry has 46 fixed bytes and then its name, whose length stands at byte 28. Extra fields
    // and comments are not counted, so the archive must have none.
    at += 46 + view.getUint16(at + 28, true);
  }
  return copy;
}

test('an archive takes no more room than it tells, and tells no more than there can be', async ({
  launchOptions,
  baseURL,
  server,
  archives,
}, testInfo) => {
  // Zeros shrink to very little, so the archive stays small while its files claim 600 megabytes.
  // The parts taken from the array share its memory.
  const zeros = new Uint8Array(500 * MEGABYTE);
  const bomb = zipSync({ 'small.txt': zeros, 'large.txt': zeros.subarray(0, 100 * MEGABYTE) });
  archives.set('/true', bomb);
  // Byte 24 of an entry holds the unpacked size. Here each file says 1000 bytes, but holds
  // hundreds of megabytes.
  archives.set(
    '/small',
    rewrite(bomb, (entry) => entry.setUint32(24, 1000, true)),
  );
  // The same lie with a larger number, 2 megabytes, which still falls far short of the real
  // content.
  archives.set(
    '/large',
    rewrite(bomb, (entry) => entry.setUint32(24, 2 * MEGABYTE, true)),
  );
  const names = Array.from({ length: 50 }, (_, index) => `${index}`);
  const pages = zipSync(Object.fromEntries(names.map((name) => [name, zeros.subarray(0, MEGABYTE / 4)])));
  // Byte 42 tells where the data of a file begins. With 0 in all 50 entries they share the data of
  // the first one.
  archives.set(
    '/overlapping',
    rewrite(pages, (entry) => entry.setUint32(42, 0, true)),
  );
  archives.set('/pages', pages);
  const context = await chromium.launchPersistentContext(testInfo.outputPath('profile'), { ...launchOptions, baseURL });
  const [page] = context.pages();
  await page.goto('/');
  const devtools = await context.newCDPSession(page);
  for (const name of ['/true', '/small', '/large', '/overlapping']) {
    const { room, ...outcome } = await unpack(page, server, name);
    expect(outcome, name).toEqual({ size: 'ArchiveError', names: [] });
    // Refusing the archive is not enough: it must also stop before much has been written, even if
    // that is removed afterwards.
    expect(room, name).toBeLessThan(10 * MEGABYTE);
  }
  // The same 50 files with honest entries are accepted: 50 times a quarter of a megabyte, 12.5 in
  // all.
  expect(await unpack(page, server, '/pages')).toMatchObject({ size: 50 * (MEGABYTE / 4) });
  // Clears the unpacked files away, so the limit of 5 megabytes is met by the next attempt and not
  // by what is left of this one.
  await page.evaluate(async () => (await platform).files.delete('package'));
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: baseURL!, quotaSize: 5 * MEGABYTE });
  // This time the archive is good and the device is the problem, so the answer differs, but again
  // no partial result may stay.
  expect(await unpack(page, server, '/pages')).toMatchObject({ size: 'storagefull', names: [] });
  await context.close();
});
