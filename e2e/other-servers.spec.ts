/*
 * Checks how the app keeps files from a server that is not its site, when some of them have no end
 * or unpack to far more than they announce. The fixture runs a small server and notes which paths
 * the app fetched for itself. The test puts links to it into a forum post, lets the app fetch
 * them, and then compares three things: the paths asked for, the bytes stored, and where each
 * picture on screen comes from. That list of paths grows through the whole test, so its final
 * length tells whether anything was fetched twice.
 */
import type { Page } from '@playwright/test';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { openActivity, signIn, waitForOfflineCopy } from './app';
import { test as base, expect } from './test';

const MEGABYTE = 2 ** 20;
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
/** Tells 60 kilobytes. */
const BOMB = gzipSync(Buffer.alloc(60 * MEGABYTE));
/** How a sound of unknown length begins. */
const SOUND = Buffer.from(
  '52494646ffffffff57415645666d74201000000001000100401f0000401f00000100080064617461ffffffff',
  'hex',
);

interface OtherServer {
  readonly address: string;
  /** What the app has asked for itself, to keep it. Pictures and players ask in another way. */
  readonly asked: string[];
}

/** "/endless.png" and "/radio.wav" never end, "/bomb.png" is packed, any other path is a picture. */
const test = base.extend<{ other: OtherServer }>({
  other: async ({}, use) => {
    const asked: string[] = [];
    const server = createServer(async ({ url = '', headers }, response) => {
      // Browsers send this header with the value "cors" for a script's fetch to another origin,
      // while plain images and players send "no-cors". Only the former are noted.
      if (headers['sec-fetch-mode'] === 'cors') {
        asked.push(url);
      }
      // The first header lets the app read the answer. The second keeps the browser's own cache
      // out of it, so a picture that shows offline was kept by the app.
      const common = { 'access-control-allow-origin': '*', 'cache-control': 'no-store' };
      if (url === '/bomb.png') {
        // Announces the packed size, about a thousandth of the 60 megabytes that come out. Whoever
        // goes by this header alone is misled.
        response.writeHead(200, { ...common, 'content-encoding': 'gzip', 'content-length': BOMB.length }).end(BOMB);
      } else if (url === '/endless.png' || url === '/radio.wav') {
        // Sent without a length, so the reader cannot know beforehand that no end will come.
        response.writeHead(200, common).write(SOUND);
        // At most a megabyte every 50 milliseconds, about 20 in a second. The loop ends when the
        // reader hangs up or the fixture cuts the connection.
        while (!response.destroyed) {
          response.write(Buffer.alloc(MEGABYTE, 1));
          await pause(50);
        }
      } else {
        response.writeHead(200, { ...common, 'content-length': PICTURE.length }).end(PICTURE);
      }
    });
    // Port 0 lets the system pick a free one, which is why the address can be read only after the
    // server listens.
    await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
    await use({ address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, asked });
    // server.close() takes no new connections but leaves open ones alone, and an endless answer
    // would keep its loop going.
    server.closeAllConnections();
    server.close();
  },
});

/** Bytes of all files of accounts, also of those that have not come whole. */
const measure = (page: Page) =>
  page.evaluate(async () => {
    // Calls itself for folders within folders and adds up the sizes of the files. Unfinished files
    // count too, so remains of a broken download would show in the sum.
    const add = async (folder: FileSystemDirectoryHandle): Promise<number> => {
      let size = 0;
      for await (const entry of folder.values()) {
        size +=
          entry instanceof FileSystemDirectoryHandle
            ? await add(entry)
            : (await (entry as FileSystemFileHandle).getFile()).size;
      }
      return size;
    };
    return add(await (await navigator.storage.getDirectory()).getDirectoryHandle('sites'));
  });

/** Of each picture of the post where it comes from; nothing for one that does not show. */
const look = (page: Page) =>
  page
    .locator('addon-mod-forum-post p img')
    .evaluateAll((pictures: HTMLImageElement[]) =>
      pictures.map(({ naturalWidth, src }) => naturalWidth && (src.startsWith(location.origin) ? 'device' : 'server')),
    );

test('what another server sends without end is not kept nor asked for again, but its pictures are @offline', async ({
  page,
  context,
  site,
  other: { address, asked },
}) => {
  // Replaces the whole text of the post on the site. The pictures stand in the order of the names,
  // which is the order of the results of look(), and the radio is always there.
  const fillPost = (...names: string[]) => {
    const pictures = names.map((name) => `<img alt="" src="${address}/${name}.png">`);
    const message = `<p>${pictures.join('')}</p><audio controls src="${address}/radio.wav"></audio>`;
    return site.control('write', { record: 'forumPosts', id: 1, values: { message } });
  };
  const play = () =>
    page.locator('addon-mod-forum-post audio').evaluate((radio: HTMLAudioElement) => {
      radio.pause();
      return radio.play();
    });
  await fillPost('endless', 'bomb', 'picture');
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'Pond diary');
  await page.locator('addon-mod-forum-index .core-row').first().click();
  await expect(async () => {
    await play();
    // Sorted, because the order of the requests is not fixed. Equality also means that no path was
    // asked for twice, even though play() is repeated with every try.
    expect(asked.toSorted()).toEqual(['/bomb.png', '/endless.png', '/picture.png', '/radio.wav']);
  }).toPass({ timeout: 25_000 });
  // One endless megabyte or the unpacked file would already go beyond this, so neither may have
  // left its bytes behind.
  await expect.poll(() => measure(page)).toBeLessThan(MEGABYTE);

  await fillPost('endless', 'bomb', 'picture', 'later');
  await page.reload();
  // 0 stands for a picture without a width, here the endless and the packed one. The third comes
  // from the device since the first visit, and the new one still from its server.
  await expect.poll(() => look(page)).toEqual([0, 0, 'device', 'server']);
  await play();
  await expect.poll(() => asked).toContain('/later.png');
  await context.setOffline(true);
  await page.reload();
  await expect.poll(() => look(page)).toEqual([0, 0, 'device', 'device']);
  // Four paths from the first visit and "/later.png". The two reloads have added no second request
  // for the endless or the packed file.
  expect(asked).toHaveLength(5);
});
