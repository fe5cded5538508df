/*
 * Checks which files and typed secrets the app lets out, and for how long: in dragged pictures, in
 * texts, in windows of their own, through the address bar and in the password field. The tests
 * prepare the site through `site.control`, and `openPost` turns a given text into a forum post
 * that the app then shows. `keepFile` writes straight into the browser's private file storage and
 * returns a `/files/` address, which later steps embed in a text or open in a window. Each test
 * signs in first, because `keepFile` takes the folder's name from the stored session.
 */
import type { Locator, Page } from '@playwright/test';
import {
  LEARNER,
  TEACHER,
  endSession,
  expectMainMenu,
  leave,
  openActivity,
  openMenuEntry,
  signIn,
  typePassword,
  waitForServiceWorker,
} from './app';
import { type Site, expect, test } from './test';

const MEGABYTE = 1024 * 1024;
const MINUTE = 60_000;

async function findAddress(site: Site, filename: string): Promise<string> {
  // Takes the first record with this name; a name without a record leaves `file` undefined, and
  // the next line throws.
  const [file] = (await site.control('read', { record: 'files', where: { filename } })) as Record<string, string>[];
  return `${site.url}/pluginfile.php/${file['contextid']}/${file['component']}/${file['area']}/0/${filename}`;
}

/** Opens a discussion whose first post is the text, with a film that the site calls large. */
async function openPost(page: Page, site: Site, message: string): Promise<Locator> {
  // The message is written first, so the answer fetched next already contains it. That answer then
  // gets the film as its attachment and is handed back to the site before the discussion is
  // opened.
  await site.control('write', { record: 'forumPosts', id: 1, values: { message } });
  const read = { function: 'mod_forum_get_posts' } as const;
  const answer = (await site.control('act', { ...read, userid: 1, args: { discussionid: 1 } })) as {
    posts: { attachments: object[] }[];
  };
  const fileurl = await findAddress(site, 'frog.webm');
  const film = { filename: 'frog.webm', filepath: '/', fileurl, timemodified: 1, mimetype: 'video/webm' };
  // The size is merely declared: 30 * 1,048,576 gives 31,457,280 bytes, whatever the stored film
  // really measures.
  answer.posts[0].attachments = [{ ...film, filesize: 30 * MEGABYTE }];
  await site.control('answer', { ...read, answer, times: 100 });
  await openActivity(page, 'Biology', 'Pond diary');
  await page.locator('addon-mod-forum-index .core-row').first().click();
  return page.locator('addon-mod-forum-post').first();
}

/** What another page gets with the picture that is dragged there. */
async function drag(picture: Locator): Promise<string> {
  // The listener sits on the window, which a bubbling `dragstart` reaches after the image's own
  // handlers, so it reads what they have put into the drag. The data can be read during the event
  // but not later, hence the copy into a `data-given` attribute.
  await picture.evaluate((image) =>
    addEventListener('dragstart', ({ dataTransfer }) => {
      const given = [...dataTransfer!.types].map((type) => dataTransfer!.getData(type));
      image.dataset['given'] = given.join('\n');
    }),
  );
  await picture.scrollIntoViewIfNeeded();
  const { x, y } = (await picture.boundingBox())!;
  const { mouse } = picture.page();
  await mouse.move(x + 5, y + 5);
  await mouse.down();
  // The browser begins a drag once the pointer moves with the button held down. Five steps over 55
  // pixels each way give moves of 11 pixels.
  await mouse.move(x + 60, y + 60, { steps: 5 });
  await mouse.up();
  await expect(picture).toHaveAttribute('data-given', /./);
  return (await picture.getAttribute('data-given'))!;
}

test('a large film plays in the app, and a dragged picture shows for others: no page has the key of its user', async ({
  page,
  context,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);
  const picture = await findAddress(site, 'reeds.svg');
  const post = await openPost(page, site, `<p><img src="${picture}" width="200" alt="Reeds"></p>`);
  const image = post.getByRole('img', { name: 'Reeds' });
  await expect(image).toHaveJSProperty('complete', true);
  // `complete` is also true for an image that failed to load, so the natural width has to prove
  // that there is a picture.
  expect(await image.evaluate(({ naturalWidth }: HTMLImageElement) => naturalWidth)).toBeGreaterThan(0);
  const given = await drag(image);
  expect(given).toContain(picture);
  expect(given).not.toContain('key=');

  // The failure is set before the film is opened, so that the player shows its message first.
  // `calm` has to come before the second try, which is then expected to load the film.
  await site.control('fail', {
    address: new URL(await findAddress(site, 'frog.webm')).pathname,
    status: 404,
    times: 9,
  });
  await post.locator('core-file').dblclick();
  const player = page.locator('page-core-viewer-media');
  await expect(player).toContainText("The site couldn't deliver “frog.webm”.");
  await site.control('calm', {});
  await player.getByRole('button', { name: 'Try again' }).click();
  const film = player.locator('video');
  // Ready state 4 means that the browser expects to play through to the end without stopping for
  // data.
  await expect(film).toHaveJSProperty('readyState', 4);
  await film.evaluate(async (video: HTMLVideoElement) => {
    await video.play();
    video.pause();
    // Jumping to the middle checks that the film can be sought, not just played from its start.
    // The `seeked` event is sent in a later task, so a listener added after this assignment still
    // hears it.
    video.currentTime = video.duration / 2;
    await new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }));
  });
  expect(context.pages()).toEqual([page]);
  expect(await page.content()).not.toContain('key=');

  const opened = await context.newPage();
  // The player's address must also work in a tab of its own, where the browser wraps the bare film
  // in a `video` element that the next line can query.
  await opened.goto(await film.evaluate((video: HTMLVideoElement) => video.currentSrc));
  await expect(opened.locator('video')).toHaveJSProperty('readyState', 4);
  await opened.close();
});

/** Puts a file into the folder of the account that is open, and gives its address on this device. */
async function keepFile(page: Page, name: string, text: string): Promise<string> {
  await waitForServiceWorker(page);
  const keep = () =>
    page.evaluate(
      async ([name, text]) => {
        const sites = await (await navigator.storage.getDirectory()).getDirectoryHandle('sites');
        // The account's id comes from the session file and names the folder, so the file lands
        // with whichever account is signed in at this moment.
        const { id } = JSON.parse(await (await (await sites.getFileHandle('session')).getFile()).text());
        const folder = await sites.getDirectoryHandle(id, { create: true });
        const file = await (await folder.getFileHandle(name, { create: true })).createWritable();
        await file.write(text);
        // What was written appears in the file when the stream is closed; without this the address
        // would lead to an empty file.
        await file.close();
        return `${location.origin}/files/sites/${id}/${name}`;
      },
      [name, text],
    );
  let address = '';
  // The app may write the session at that very moment.
  await expect(async () => {
    address = await keep();
  }).toPass();
  return address;
}

/**
 * The fixed size lets a test recognise the loaded drawing by its natural width of 40.
 */
const DRAWING = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect width="40" height="40"/></svg>';

test('a text reaches the files of the open account on this device, and none of another one', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  const others = await keepFile(page, 'diary.svg', DRAWING);
  await leave(page, site);
  await page.getByRole('button', { name: 'Add' }).click();
  await signIn(page, TEACHER);
  const own = await keepFile(page, 'plan.svg', DRAWING);
  const asked: string[] = [];
  // Listening starts before the post is opened, so requests that the page makes for the post's
  // contents are recorded.
  page.on('request', (request) => asked.push(request.url()));
  const { pathname } = new URL(others);
  const post = await openPost(
    page,
    site,
    `<p><img src="${own}" alt="Own"><img src="${others}" alt="Diary"><img src="${pathname}" alt="Diary"></p>
    <video poster="${pathname}" src="${pathname}"></video><p><a href="${others}">Read it</a></p>`,
  );
  // Waiting until the account's own picture has loaded shows that the text was rendered and local
  // files are served. Without it, an empty list of requests for the other file would prove little.
  await expect(post.getByRole('img', { name: 'Own' })).toHaveJSProperty('naturalWidth', 40);
  await post.getByText('Read it').click();
  await expect(page.locator('page-core-viewer-image')).toHaveCount(0);

  const edited = `<p>Look: <img src="${own}" alt="Own"><img src="${others}"><img src="${pathname}"></p>`;
  await page.goto(`/gallery/editor?${new URLSearchParams({ text: edited })}`);
  await expect(page.getByRole('img', { name: 'Own' })).toHaveJSProperty('naturalWidth', 40);
  // Searching for the path catches both spellings used in the texts, as the full address contains
  // the path too.
  expect(asked.filter((address) => address.includes(pathname))).toEqual([]);
});

test('what was typed for an ended session is gone after a quarter of an hour', async ({ page, site }) => {
  // The clock is replaced before the page loads, so that the timers the app sets from its start
  // obey it.
  await page.clock.install();
  await page.goto('/');
  await signIn(page);
  await endSession(site);
  await page.reload();
  await typePassword(page, 'my bank password');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  const password = page.getByRole('textbox', { name: 'Password' });
  await expect(password).toHaveValue('my bank password');
  // Moves 960,000 milliseconds ahead, one minute past the quarter of an hour, without really
  // waiting.
  await page.clock.fastForward(16 * MINUTE);
  await expect(password).toHaveValue('');
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);
});

/** Opens the file in a window of its own, as the app does. */
async function openWindow(page: Page, address: string): Promise<Page> {
  // The wait is set up before the window opens, since the event could otherwise pass unheard. It
  // is awaited at the end.
  const opened = page.waitForEvent('popup');
  await page.evaluate((address) => {
    open(address)!.opener = null;
  }, address);
  return opened;
}

test('windows with files close when their account is left, also those of an earlier start', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  const address = await keepFile(page, 'diary.txt', 'Dear diary');
  const earlier = await openWindow(page, address);
  // The reload discards all variables of the page, so the app can't rely on a window reference
  // kept in memory to close the earlier one.
  await page.reload();
  await expectMainMenu(page);
  const later = await openWindow(page, address);
  for (const opened of [earlier, later]) {
    await expect(opened.locator('body')).toHaveText('Dear diary');
  }
  await leave(page, site);
  await expect.poll(() => [earlier.isClosed(), later.isClosed()]).toEqual([true, true]);
});

test('while the page for the password shows, no file of the account opens or stays open', async ({
  page,
  site,
  problems,
}) => {
  await page.goto('/');
  await signIn(page);
  const file = await keepFile(page, 'diary.svg', DRAWING);
  const post = await openPost(page, site, `<p><img src="${await findAddress(site, 'reeds.svg')}" alt="Reeds"></p>`);
  const picture = (await post.getByRole('img', { name: 'Reeds' }).getAttribute('src'))!;
  const opened = [await openWindow(page, file), await openWindow(page, picture)];
  // What the user has opened in a tab that was there before is not for the app to close.
  const used = await page.context().newPage();
  // Visiting another page first gives this tab a history of its own before the file is opened in
  // it.
  await used.goto('/assets/config.json');
  await used.goto(file);
  for (const drawing of [...opened, used]) {
    await expect(drawing.locator('svg')).toBeVisible();
  }
  const countSteps = () => used.evaluate(() => history.length);
  const steps = await countSteps();
  await endSession(site);
  await openMenuEntry(page, 'Messages');
  const password = page.getByRole('textbox', { name: 'Password' });
  await expect(password).toBeVisible();
  await expect.poll(() => opened.map((drawing) => drawing.isClosed())).toEqual([true, true]);
  await expect(used.locator('svg')).toHaveCount(0);
  // Replacing the file's history entry keeps the length, whereas moving on to a new page would add
  // an entry and leave the file one step back.
  expect(await countSteps(), 'No step back leads to the file').toBe(steps);
  // The statuses belong to the file and the picture, in that order. A fresh tab asks for both, and
  // `goto` returns a 404 response instead of throwing.
  const expectAnswers = async (...statuses: number[]) => {
    const tab = await page.context().newPage();
    for (const [index, address] of [file, picture].entries()) {
      expect((await tab.goto(address))!.status()).toBe(statuses[index]);
    }
    await tab.close();
  };
  await expectAnswers(404, 404);
  await typePassword(page, LEARNER.password);
  await expect(password).toBeHidden();
  await expectAnswers(200, 200);
  // The browser reports this when a script tries to close a tab like `used`. The message is
  // expected here, so it is taken out of the collected problems.
  problems.delete('Scripts may close only the windows that were opened by them.');
});

test('the address bar gives out nothing that the app keeps for itself', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);
  const statuses = await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const databases = await (await root.getDirectoryHandle('.sql')).getDirectoryHandle('.opaque');
    // `fetch` resolves the `..` before sending, so the third name asks for `sites/session` again,
    // while `%2F` travels encoded and tests a different spelling.
    const names = ['sites/session', 'sites%2Fsession', 'sites/x/../session', 'sites/logged-out'];
    for await (const name of databases.keys()) {
      names.push(`.sql/.opaque/${name}`);
    }
    return Promise.all(names.map(async (name) => (await fetch(`/files/${name}`)).status));
  });
  // Four names are fixed, so a fifth status proves that at least one database file was found and
  // asked for.
  expect(statuses.length).toBeGreaterThan(4);
  // The set folds equal statuses together; a single 200 among the 404s would add a second member
  // and fail the comparison.
  expect(new Set(statuses)).toEqual(new Set([404]));
});
