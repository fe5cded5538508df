import { chromium, expect } from '@playwright/test';
import { strToU8, zipSync } from 'fflate';
import { type Server, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { test as base } from './test';

const MEGABYTE = 2 ** 20;

/** Where the files come from: "/5" has as many megabytes and takes its time, any other path is one of the archives. */
const test = base.extend<{ archives: Map<string, Uint8Array>; server: string }>({
  archives: async ({}, use) => use(new Map()),
  server: async ({ archives }, use) => {
    const server: Server = createServer(async ({ url = '' }, response) => {
      const archive = archives.get(url);
      const size = archive ? archive.length : Number(url.slice(1)) * MEGABYTE;
      response.writeHead(200, { 'access-control-allow-origin': '*', 'content-length': size });
      for (let sent = 0; !archive && sent < size && !response.destroyed; sent += MEGABYTE) {
        response.write(Buffer.alloc(MEGABYTE, 1));
        await pause(20);
      }
      response.end(archive);
    });
    await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
    await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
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
    const stopped = files.download({ address: `${address}/500` }, 'site/folder/file').catch(({ name }) => name);
    // More than there are workers: the last ones have not begun yet.
    const waiting = Array.from({ length: 5 }, (_, index) =>
      files.download({ address: `${address}/500` }, `site/folder/${index}`).catch(({ name }) => name),
    );
    await new Promise((resolve) => setTimeout(resolve, 500));
    await files.delete('site/folder');
    const names = (await files.list('site')).map(({ name }) => name);
    return { size, parts, ended: await Promise.all([stopped, ...waiting]), names };
  }, server);
  expect(seen).toMatchObject({ size: 20 * MEGABYTE, ended: Array(6).fill('AbortError'), names: ['whole'] });
  expect(seen.parts.length).toBeGreaterThan(2);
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
    const { size = 0 } = (await Promise.race([files.download({ address: `${address}/2` }, 'site/file'), ended])) ?? {};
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
    for (let round = 0; round < 10; round++) {
      let isDeleted = false;
      const keepComing = async (folder: string) => {
        for (let count = 0; !isDeleted; count++) {
          const path = `${folder}/${count}/picture`;
          await files.download({ address: `${address}/picture` }, path).catch(({ name }) => ended.push(name));
          await files.write(`${folder}/${count}/text`, 'text').catch(({ name }) => ended.push(name));
          await new Promise((resolve) => setTimeout(resolve));
        }
      };
      const coming = ['site/a', 'site/b', 'site/c'].map(keepComing);
      await new Promise((resolve) => setTimeout(resolve, 50));
      const outcomes = await Promise.allSettled(['site/a', 'site', 'site/b'].map((path) => files.delete(path)));
      isDeleted = true;
      ended.push(...outcomes.map((outcome) => (outcome.status === 'rejected' ? outcome.reason.name : 'deleted')));
      await Promise.all(coming);
    }
    return ended;
  }, server);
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
    const { problem } = await files
      .download({ address: `${address}/200` }, 'site/next', (part) => parts.push(part))
      .catch((error) => error);
    const names: string[] = [];
    for await (const name of (await (await navigator.storage.getDirectory()).getDirectoryHandle('site')).keys()) {
      names.push(name);
    }
    return { problem, names, hadBegun: parts.some((part) => part > 0) };
  }, server);
  await context.close();
  expect(full).toEqual({ problem: 'storagefull', names: ['old'], hadBegun: true });
});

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
    ...Array.from({ length: 30 }, (_, index) => `many/${index}`),
  ];
  archives.set('/good', zipSync(Object.fromEntries(names.map((name) => [name, strToU8(text + name)]))));
  archives.set('/climbs', zipSync({ 'a.txt': strToU8('a'), '../../out.txt': strToU8('out') }));
  archives.set('/twice', zipSync({ a: strToU8('a'), 'a/b.txt': strToU8('b') }));
  archives.set('/cut', archives.get('/good')!.slice(500));
  archives.set('/text', strToU8(text));
  await page.goto('/');
  const unpack = (name: string) =>
    page.evaluate(
      async ([address, archive]) => {
        const { files } = await platform;
        await files.download({ address: address + archive }, 'archive');
        const error = await files.extract('archive', 'package').then(
          () => undefined,
          ({ name }) => name,
        );
        const names = (await files.list('package')).map((entry) => entry.name).sort();
        const read = async (path: string) => (await files.read(`package/${path}`)).text();
        return { error, names, texts: error ? [] : await Promise.all(['a/b/c.txt', 'many/29'].map(read)) };
      },
      [server, name],
    );
  const good = await unpack('/good');
  expect(good).toEqual({ names: ['a', 'index.html', 'many'], texts: [`${text}a/b/c.txt`, `${text}many/29`] });
  for (const name of ['/climbs', '/twice', '/cut', '/text']) {
    expect(await unpack(name), name).toEqual({ error: 'ArchiveError', names: [], texts: [] });
  }
});
