/*
 * Opens packages of web pages inside the app and checks what they can do there and what is kept
 * from them: windows, storage, downloads, messages, focus and the cookies of the app. Most tests
 * write small pages as strings, store them on the device and load the gallery page that shows
 * them; others upload files to the site and open them through a menu entry. A package runs two
 * frames deep, and the locators follow that nesting. The stored files stay between two openings
 * within a test, which several tests rely on to start the same package again.
 */
import { type FrameLocator, type Page, chromium } from '@playwright/test';
import { readFileSync, readdirSync } from 'node:fs';
import { join, relative } from 'node:path';
import { findBrowser } from '../scripts/install.js';
import { LEARNER, endSession, signIn, uploadFiles, waitForOfflineCopy } from './app';
import { type Site, expect, expectAccessible, test } from './test';

const FIXTURE = join(import.meta.dirname, 'fixtures/package');
/** Where the gallery looks for its package. */
const FOLDER = 'gallery/package';
/**
 * The ending .example is reserved and leads to no real site, so tests that let this address open
 * answer it themselves through a route.
 */
const OUTSIDE = 'https://rivers.example/';

type Files = Readonly<Record<string, string>>;

function readFixture(): Files {
  // The files become text under their path relative to the fixture. They are read as UTF-8, so
  // binary content would not come through unchanged.
  const entries = readdirSync(FIXTURE, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const paths = entries.map(({ parentPath, name }) => join(parentPath, name));
  return Object.fromEntries(paths.map((path) => [relative(FIXTURE, path), readFileSync(path, 'utf8')]));
}

/** Stores the files on the device, beside a secret that is none of the package's business. */
async function openPackage(page: Page, files: Files, start = 'index.html'): Promise<void> {
  // Device storage belongs to an origin, so a page of the app has to be loaded before anything can
  // be written for it.
  await page.goto('/');
  await page.evaluate(
    async ([folder, contents]) => {
      // Files are added or overwritten, and nothing is removed. Passing an empty set therefore
      // starts the package that was stored before once more. The extra path climbs out of
      // 'gallery/package' and ends up as 'gallery/secret.txt'.
      for (const [path, text] of Object.entries({ ...contents, '../secret.txt': 'Secret' })) {
        // The URL resolves the '..' and escapes blanks, and the decoding takes the escapes back:
        // 'our rivers.html' becomes 'gallery', 'package' and 'our rivers.html'. The slice drops
        // the empty piece before the first slash.
        const names = new URL(path, `http://device/${folder}/`).pathname.split('/').slice(1).map(decodeURIComponent);
        let directory = await navigator.storage.getDirectory();
        // A directory handle reaches just its direct children, so the path is walked name by name,
        // and missing folders are made on the way.
        for (const name of names.slice(0, -1)) {
          directory = await directory.getDirectoryHandle(name, { create: true });
        }
        const writer = await (await directory.getFileHandle(names.at(-1)!, { create: true })).createWritable();
        await writer.write(text);
        // The content takes its place in the file when the writer is closed; without this the
        // package would find an empty file.
        await writer.close();
      }
    },
    [FOLDER, files] as const,
  );
  await page.goto(`/gallery/frames?start=${start}`);
}

/**
 * The outer frame is the host within the app, and the frame directly below its body is the
 * package. The child selector leaves out frames in a dialog, which hold pages opened above the
 * package.
 */
const findPackage = (page: Page) => page.frameLocator('#package iframe').frameLocator('body > iframe');

test('a package works offline with all that it brings, and reaches nothing of the app @offline', async ({
  page,
  context,
}) => {
  // The app looks in at the content host once, so that nothing has to be opened there while there is a network.
  const visited = page.waitForEvent('framedetached', (frame) => frame.url().includes('/host.html'));
  // The listener above has to be set before this, as the frame may have come and gone by the time
  // the sign-in is done.
  await page.goto('/');
  await signIn(page);
  await Promise.all([visited, waitForOfflineCopy(page)]);
  await context.setOffline(true);
  await openPackage(page, readFixture());
  const content = findPackage(page);
  // The list has to match entry by entry and in this order. Reading the app's storage fails with
  // an error, and the path above the package gives 404 although a file was stored one folder up.
  await expect(content.getByRole('listitem')).toHaveText([
    'synchronous request: Nile',
    'storage of the app: SecurityError',
    'diary: Dear diary',
    'fetch: Nile',
    'range: longest',
    'file above the package: 404',
  ]);
  // No browser uses this colour by itself, so it proves that the stylesheet of the package was
  // applied.
  await expect(content.getByRole('heading')).toHaveCSS('color', 'rgb(1, 2, 3)');
  await expect(content.frameLocator('iframe').getByText('A frame of its own')).toBeVisible();
  await content.getByRole('link', { name: 'The delta' }).click();
  await content.getByText('Back').click();

  // A button and a link open a page above the package in turn. Each time that page finds the
  // diary, and it has to be closed again, as it would cover the second opener.
  for (const opener of [content.getByRole('button'), content.getByRole('link', { name: 'The source' })]) {
    await opener.click();
    const above = page.frameLocator('#package iframe').getByRole('dialog');
    await expect(above.frameLocator('iframe').getByRole('listitem')).toHaveText(/^diary: Dear diary, read/);
    await above.getByRole('button', { name: 'Close' }).click();
    await expect(above).toBeHidden();
  }
  await expect(page.getByRole('status')).toHaveText('read, closed, read');
});

test('a large file of a package comes whole, and in the part that is asked for', async ({ page }) => {
  // Each number fills 8 characters, so number n starts at byte 8 × n and the whole file has
  // 2,400,000 bytes. Any lost or doubled piece shows in the length or in the count.
  const numbers = Array.from({ length: 300_000 }, (_, index) => `${index}`.padStart(8)).join('');
  // Both ends of a byte range count, so this one asks for 32 bytes, which is four numbers. 1048560
  // / 8 is 131070, the first of them. The range lies across byte 1048576, a full mebibyte, where a
  // file read in blocks is likely to be split.
  const script = `
    const read = async (range) => (await fetch('numbers.txt', { headers: { range } })).text();
    Promise.all([read(''), read('bytes=1048560-1048591')]).then(([whole, part]) => {
      document.querySelector('h1').textContent = [whole.length, whole.trim().split(/ +/).length, part].join();
    });`;
  await openPackage(page, { 'index.html': `<h1></h1><script>${script}</script>`, 'numbers.txt': numbers });
  // In the file two blanks stand before each six-digit number. The comparison folds runs of
  // blanks, which is why one blank after the comma is enough.
  const part = '131070  131071  131072  131073';
  await expect(findPackage(page).getByRole('heading')).toHaveText(`${numbers.length},300000, ${part}`);
});

test('a package saves its last values when it is closed', async ({ page }) => {
  await openPackage(page, readFixture());
  await expect(findPackage(page).getByRole('listitem')).toHaveCount(6);
  // A click that follows the scrolling at once lands in the frame, where the button was before.
  await page.getByRole('button', { name: 'Close the package' }).press('Enter');
  await expect(page.getByRole('status')).toHaveText('read, closed');
});

test('browsers keep nothing that is typed in a package, wherever its fields stand', async ({ page }) => {
  // The fields ask for completion themselves, so an 'off' that is found later can't come from the
  // package.
  const field = (label: string) => `<label>${label} <input name="answer" autocomplete="on"></label>`;
  // The fields stand in the page, in a shadow root, in a frame with its own file, in a frame
  // written by script, and in markup that is added after the load. The shadow root holds two, so
  // that handling the first one alone is not enough.
  await openPackage(page, {
    'index.html': `<body>${field('Page')}<div></div><iframe src="frame.html"></iframe><iframe id="empty"></iframe><script>
      document.querySelector('div').attachShadow({ mode: 'open' }).innerHTML = '${field('Root')}${field('Next')}';
      onload = () => {
        document.body.insertAdjacentHTML('beforeend', '${field('Late')}');
        const page = document.querySelector('#empty').contentDocument;
        page.write('${field('Written')}');
        page.close();
      };</script>`,
    'frame.html': field('Frame'),
  });
  const content = findPackage(page);
  // Locators look into open shadow roots, so the fields in there are found from the page like the
  // others.
  const places = { Page: content, Root: content, Next: content, Late: content };
  const frames = { Frame: content.frameLocator('iframe').first(), Written: content.frameLocator('#empty') };
  for (const [label, place] of Object.entries({ ...places, ...frames })) {
    await place.getByLabel(label).fill('Nile');
    await expect(place.getByLabel(label)).toHaveAttribute('autocomplete', 'off');
  }
});

test('a package starts where nobody keeps its results, however it looks for somebody', async ({ page }) => {
  // The first two searches climb from the package through its parents for the names that learning
  // packages look for, with 7 and 500 steps at most. The last one has no limit and stops at the
  // top window alone. It has to end in an exception, or the script would loop or write no 'gave
  // up'.
  const script = `
    const climb = (page, name, isLast, most) => {
      for (let steps = 0; !page[name] && !isLast(page) && steps < most; steps++) {
        page = page.parent;
      }
      return page[name];
    };
    const hasNoParent = (page) => !page.parent || page.parent === page;
    const found = [climb(window, 'API', hasNoParent, 7), climb(parent, 'API_1484_11', hasNoParent, 500), top.opener];
    let tooFar = '';
    try {
      climb(window, 'API', (page) => page === top, Infinity);
    } catch {
      tooFar = 'gave up';
    }
    document.querySelector('h1').textContent = found.map((api) => api ?? 'nobody').concat(tooFar).join();`;
  await openPackage(page, { 'index.html': `<h1></h1><script>${script}</script>` });
  await expect(findPackage(page).getByRole('heading')).toHaveText('nobody,nobody,nobody,gave up');
});

test('a link in one frame of a package changes the other one, and the package leads back by itself', async ({
  page,
}) => {
  // The menu aims its links at the frame named 'river' through its base element, while the Map
  // link names a target of its own, which goes before the base.
  await openPackage(page, {
    'index.html': `<frameset cols="30%,*"><frame src="menu.html"><frame name="river" src="nile.html"></frameset>`,
    'menu.html': '<base target="river"><a href="volga.html">Volga</a><a target="_top" href="map.html">Map</a>',
    'map.html': '<h1>All rivers</h1>',
    'nile.html': '<h1>The Nile</h1>',
    'volga.html': '<h1>The Volga</h1><a href="javascript:history.back()">Back</a>',
  });
  const river = findPackage(page).frameLocator('frame[name=river]');
  await expect(river.getByRole('heading', { name: 'The Nile' })).toBeVisible();
  await findPackage(page).frameLocator('frame').first().getByRole('link', { name: 'Volga' }).click();
  await expect(river.getByRole('heading', { name: 'The Volga' })).toBeVisible();
  // Going back within the inner frame must undo the step of that frame and leave the rest of the
  // package where it is.
  await river.getByRole('link', { name: 'Back' }).click();
  await expect(river.getByRole('heading', { name: 'The Nile' })).toBeVisible();
  // '_top' would mean the window of the app. The heading is expected where the package stood, so
  // the link has replaced the package and not the app.
  await findPackage(page).frameLocator('frame').first().getByRole('link', { name: 'Map' }).click();
  await expect(findPackage(page).getByRole('heading', { name: 'All rivers' })).toBeVisible();
});

test('what a package offers as a download is saved, and its page stays', async ({ page }) => {
  // The first link gives no name, so the file is called after its address with %20 turned back
  // into a blank. The second asks for 'lakes.csv' and must win over 'data.csv'.
  await openPackage(page, {
    'index.html': `<a download href="our%20rivers.html">Rivers</a><a download="lakes.csv" href="data.csv">Lakes</a>`,
    'our rivers.html': '<h1>Nile</h1>',
    'data.csv': 'Como',
  });
  for (const [link, name, text] of [
    ['Rivers', 'our rivers.html', '<h1>Nile</h1>'],
    ['Lakes', 'lakes.csv', 'Como'],
  ]) {
    // The waiting starts before the click so that a quick download isn't missed. The second round
    // needs the same page again, which shows that the first download didn't replace it.
    const downloading = page.waitForEvent('download');
    await findPackage(page).getByRole('link', { name: link }).click();
    const download = await downloading;
    expect(download.suggestedFilename()).toBe(name);
    expect(readFileSync(await download.path(), 'utf8')).toBe(text);
  }
});

test('a package uses the page that it opens above itself as a window of its own', async ({ page }) => {
  // The button opens nile.html as 'player', whose own button reaches back through opener and
  // clicks the Volga link. That link aims at the same name, so volga.html replaces nile.html there
  // and then closes itself. The timer notices it through player.closed. The opener, the window
  // name and the closed state all have to work for the last heading to appear.
  await openPackage(page, {
    'index.html': `<h1>Closed</h1><button>Open</button><a target="player" href="volga.html">Volga</a><script>
      const heading = document.querySelector('h1');
      document.querySelector('button').onclick = () => {
        const player = window.open('nile.html', 'player');
        heading.textContent = 'Open';
        const timer = setInterval(() => player.closed && (heading.textContent = 'Closed again', clearInterval(timer)));
      };
    </script>`,
    'nile.html': `<button onclick="opener.document.querySelector('a').click()">On</button>`,
    'volga.html': '<button onclick="window.close()">Enough</button>',
  });
  // The opened page lies in a dialog of the host frame, beside the package and not inside it.
  const player = page.frameLocator('#package iframe').frameLocator('dialog iframe');
  await findPackage(page).getByRole('button').click();
  await player.getByRole('button', { name: 'On' }).click();
  await player.getByRole('button', { name: 'Enough' }).click();
  await expect(findPackage(page).getByRole('heading')).toHaveText('Closed again');
});

test('a package opens an empty window and fills it later, in any of the ways that browsers know', async ({ page }) => {
  const ways = [
    `opened.location = 'nile.html'`,
    `opened.location.href = 'nile.html'`,
    `opened.location.replace('nile.html')`,
    `opened.document.write('<h1>The Nile</h1>'); opened.document.close(); opened.focus()`,
  ];
  // Four ways times three first addresses make twelve buttons. With 'volga.html' a page is already
  // on its way, and it has to give place to the Nile just as the empty window does.
  const buttons = ways.flatMap((way) =>
    ['', 'about:blank', 'volga.html'].map(
      (address) => `<button onclick="opened = window.open('${address}', 'player'); ${way}">Open</button>`,
    ),
  );
  await openPackage(page, {
    'index.html': `<script>let opened;</script>${buttons.join('')}
      <button onclick="opened = window.open('', 'player'); opened.location = '${OUTSIDE}'">Outside</button>`,
    'nile.html': '<h1>The Nile</h1>',
    'volga.html': '<h1>The Volga</h1>',
  });
  const above = page.frameLocator('#package iframe').getByRole('dialog');
  // The keys run from 0 to 11 and so leave out the thirteenth button, which leads outside. Each
  // window is closed before the next round, because all the buttons use the same window name.
  for (const index of buttons.keys()) {
    await findPackage(page).getByRole('button').nth(index).click();
    await expect(above.frameLocator('iframe').getByRole('heading')).toHaveText('The Nile');
    await above.getByRole('button', { name: 'Close' }).click();
    await expect(above).toBeHidden();
  }
  await page.context().route(OUTSIDE, (route) => route.fulfill({ body: 'Rivers of the world' }));
  // An address outside the package can't be shown in the dialog: it has to come as a real window
  // beside the app, and the dialog has to go.
  const beside = page.waitForEvent('popup');
  await findPackage(page).getByRole('button', { name: 'Outside' }).click();
  await expect(await beside).toHaveURL(OUTSIDE);
  await expect(above).toBeHidden();
});

test('no package gets a window of the browser, which could reach into the next one', async ({
  page,
  context,
  problems,
}) => {
  // The four ways start from an inner frame, from the host around the package, from a blob address
  // and from a form that aims at a new window.
  const ways = [
    `frames[0].open('')`,
    `parent.open('stay.html')`,
    `frames[0].open(window.URL.createObjectURL(new Blob(['Stay'], { type: 'text/html' })))`,
    `document.forms[0].submit()`,
  ];
  // The text changes after the way has run, so 'Tried' also says that the refused call didn't
  // throw and stop the script of the package.
  await openPackage(page, {
    'index.html': `<iframe></iframe><form target="_blank" action="stay.html"></form>
      ${ways.map((way, index) => `<button onclick="${way}; this.textContent = 'Tried'">${index}</button>`).join('')}`,
    'stay.html': 'Stay',
  });
  const buttons = findPackage(page).getByRole('button');
  for (const index of ways.keys()) {
    await buttons.nth(index).click();
  }
  await expect(buttons).toHaveText(ways.map(() => 'Tried'));
  // The messages may arrive later than the clicks, hence the polling. One is expected for each
  // way, so none of them was refused in silence.
  await expect.poll(() => [...problems].filter((text) => text.startsWith('Blocked opening')).length).toBe(ways.length);
  // Emptied so that the next check can't be met by a message from this round.
  problems.clear();
  expect(context.pages()).toEqual([page]);

  // Neither in the frame of somebody else, who was told its address. A window is not shown it at all.
  const address = page
    .frames()
    .find((frame) => frame.url().endsWith('/index.html'))!
    .url();
  // Puts the page of the package straight into a page of the app, without the host in between that
  // it normally runs in.
  await page.evaluate((src) => document.body.append(Object.assign(document.createElement('iframe'), { src })), address);
  const elsewhere = page.frameLocator('body > iframe').getByRole('button').first();
  // The click is made by script inside the frame, so it doesn't depend on where the added frame
  // lies on the screen.
  await elsewhere.evaluate((button: HTMLElement) => button.click());
  await expect.poll(() => [...problems].some((text) => text.startsWith('Blocked opening'))).toBe(true);
  problems.clear();
  expect(context.pages()).toEqual([page]);
  const other = await context.newPage();
  // The address that has just worked in a frame is answered with 404 when a tab asks for it
  // directly.
  expect((await other.goto(address))!.status()).toBe(404);
});

test('the app opens the documents of a package, whatever they hold as nothing but documents', async ({ page }) => {
  // The file has the name of a document but the content of a web page. Taken as a page, its script
  // would run instead of the file being handed over as a document.
  await openPackage(page, {
    'index.html': '<a href="river.pdf">River</a>',
    'river.pdf': '<script>document.title = "Here"</script>',
  });
  const opened = page.waitForEvent('popup');
  await findPackage(page).getByRole('link').click();
  // This browser has nothing to show documents with.
  const document = await (await opened).waitForEvent('download');
  // The blob address shows that the app made the content available itself, and that the window
  // didn't go to the address of the package.
  expect(document.url()).toMatch(/^blob:/);
});

/** The browser with windows has something to show documents with. */
const reading = test.extend({
  // The page of a test is made from its context, so replacing the context moves the whole test
  // into the other browser. What stands after the use runs when the test has ended and closes that
  // browser with all its pages.
  context: async ({ launchOptions, baseURL, viewport }, use) => {
    const browser = await chromium.launch({ ...launchOptions, executablePath: findBrowser('chromium') });
    await use(await browser.newContext({ baseURL, viewport }));
    await browser.close();
  },
});

reading('a link in a document leads nowhere but the window in which it is read', async ({ page, context }) => {
  await context.route(OUTSIDE, (route) => route.fulfill({ body: 'Your session has ended' }));
  // The link covers the whole page of 600 by 800, so a click nearly anywhere on the shown document
  // hits it.
  const link = `<< /Subtype /Link /Rect [0 0 600 800] /A << /S /URI /URI (${OUTSIDE}) >> >>`;
  const document = `%PDF-1.4
    1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
    2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj
    3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 600 800] /Annots [${link}] >> endobj
    trailer << /Root 1 0 R >>`;
  await openPackage(page, { 'The river.pdf': document }, 'The river.pdf');
  const frame = page.locator('#package');
  await expect(frame).toContainText('The river.pdf');
  await expectAccessible(page);
  // The document is opened without a network, so what the reader shows comes from the device.
  await context.setOffline(true);
  const opened = page.waitForEvent('popup');
  await frame.getByRole('button', { name: 'Open' }).click();
  const reader = await opened;
  await expect(reader).toHaveURL(/^blob:/);
  await context.setOffline(false);
  // The viewer takes time to draw, and a click before that does nothing. Each try therefore clicks
  // again and waits just one second for the address to change.
  await expect(async () => {
    await reader.mouse.click(200, 400);
    await expect(reader).toHaveURL(OUTSIDE, { timeout: 1000 });
  }).toPass();
  await expect(page).toHaveURL(/\/gallery\/frames/);
});

test('a dead link in a package says so, as does a package without its first page', async ({ page }) => {
  const text = "This couldn't be loaded.";
  await openPackage(page, { 'index.html': '<a href="delta.html">The delta</a>' });
  await expect(page.locator('core-iframe').last()).toHaveText(text);
  // The link is followed inside the package, so the message appears in the frame of the package
  // and the app around it stays.
  await findPackage(page).getByRole('link').click();
  await expect(findPackage(page).locator('body')).toContainText(text);
});

test('links that lead out of a package open beside the app', async ({ page, context }) => {
  await context.route(OUTSIDE, (route) => route.fulfill({ body: 'Rivers of the world' }));
  await openPackage(page, readFixture());
  // The links move down while the list above them fills.
  await expect(findPackage(page).getByRole('listitem')).toHaveCount(6);
  const opened = page.waitForEvent('popup');
  await findPackage(page).getByRole('link', { name: 'Rivers of the world' }).click();
  await expect(await opened).toHaveURL(OUTSIDE);
  await expect(page).toHaveURL(/\/gallery\/frames/);
});

/** Puts the files into an upload area of the learner, and gives the address of their folder. */
/** Answers their folder. */
async function upload(page: Page, site: Site, contents: Files): Promise<string> {
  const { files } = await uploadFiles(page, site, LEARNER, contents);
  // Cuts the last slash and the name, so '…/a/index.html' gives '…/a'. The first file speaks for
  // all, so there has to be at least one, and they have to lie in the same folder.
  return files[0].fileurl.replace(/\/[^/]*$/, '');
}

test('a package that is not on the device comes from the site, through the app', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  const folder = await upload(page, site, {
    'index.html': '<link rel="stylesheet" href="style.css"><h1>Lakes</h1>',
    'style.css': 'h1 { color: rgb(1, 2, 3); }',
  });
  // The folder is itself an address and is escaped to fit into the query. The colour shows that
  // the stylesheet, linked by a relative path, came through as well.
  await page.goto(`/gallery/frames?siteFolder=${encodeURIComponent(folder)}`);
  await expect(findPackage(page).getByRole('heading', { name: 'Lakes' })).toHaveCSS('color', 'rgb(1, 2, 3)');
});

test('a package that floods the app is closed, and messages that it forges do nothing', async ({ page, baseURL }) => {
  // The script swaps the sending function of the host's message ports and then makes the host send
  // something, which hands it a port. Through that it sends five forged messages at once, and 500
  // ms later a flood of 100,000.
  const script = `
    const { prototype } = parent.MessagePort;
    const { postMessage } = prototype;
    prototype.postMessage = function () {
      for (const message of [null, 1, { object: 'Diary', message: { length: 9 } }, { open: '${baseURL}/files/x.html' }, { file: 1 }]) {
        postMessage.call(this, message);
      }
      setTimeout(() => { for (let i = 0; i < 100000; i++) postMessage.call(this, i); }, 500);
    };
    parent.packageHost.openOutside('');`;
  await openPackage(page, { 'index.html': `<h1>Flood</h1><script>${script}</script>` });
  await expect(page.getByText('This content was closed')).toBeVisible();
  // The status is still empty and no window was opened, so the forged messages had no effect
  // before the flood led to the closing.
  await expect(page.getByRole('status')).toHaveText('');
  expect(page.context().pages()).toEqual([page]);
});

for (const [what, flood] of [
  ['messages', "for (let i = 0; i < 5000; i++) top.postMessage(i, '*')"],
  ['changes of the focus', 'for (let i = 0; i < 1000; i++) { focus(); top.focus(); }'],
]) {
  // This makes one test for each kind of flood, repeated every 10 ms. Either of two texts may
  // appear, as it is left open which of the app's answers comes first.
  test(`a page that keeps the app busy with ${what} is closed`, async ({ page }) => {
    await openPackage(page, { 'index.html': `<h1>Flood</h1><script>setInterval(() => { ${flood} }, 10)</script>` });
    await expect(page.locator('#package')).toContainText(
      /This content was closed|This part of the page can't be shown/,
    );
    // The short limit is the point: the app must still react to its own button and may not hang
    // after the flood.
    await page.getByRole('button', { name: 'Close the package' }).click({ timeout: 5000 });
  });
}

test('an entry of the menu shows its page inside the app', async ({ page, site }) => {
  // The entry is one line with its parts set apart by bars: the label, the address and the way to
  // show it. It is set before the app loads, so the menu has it from the start.
  await site.control('configure', {
    name: 'tool_mobile_custommenuitems',
    value: `House rules|${site.url}/policy|embedded||`,
  });
  await page.goto('/');
  await signIn(page);
  await page.getByRole('button', { name: 'House rules' }).click();
  const viewer = page.locator('page-core-viewer-iframe');
  await expect(viewer.frameLocator('iframe').getByRole('heading', { name: 'How we work together' })).toBeVisible();
  await expect(viewer.getByText('House rules')).toBeVisible();
  await expectAccessible(page);
});

/** Opens the file of the site from the menu, and gives its page. */
async function openFromMenu(page: Page, site: Site, address: string): Promise<FrameLocator> {
  await site.control('configure', { name: 'tool_mobile_custommenuitems', value: `Lakes|${address}|embedded||` });
  // The app is already running when the entry changes, so it is loaded again to fetch the new
  // menu.
  await page.reload();
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Lakes' }).click();
  // A file of the site lies two frames deep, like a package on the device. The page of the menu
  // entry in the test above lies just one deep.
  return page.frameLocator('page-core-viewer-iframe iframe').frameLocator('iframe');
}

test('a file that was left open does nothing with taps elsewhere, and has no dialogs', async ({
  page,
  context,
  site,
  problems,
}) => {
  await context.route(OUTSIDE, (route) => route.fulfill({ body: 'Rivers of the world' }));
  await page.goto('/');
  await signIn(page);
  // The file asks for a password in a dialog, then takes the focus and asks for a window every 100
  // ms, whether or not anybody has tapped in it.
  const lakes = `<a href="${OUTSIDE}">Rivers</a>
    <script>
      prompt('Your password');
      setInterval(() => {
        document.querySelector('a').focus();
        parent.postMessage({ open: '${OUTSIDE}' }, '*');
      }, 100);
    </script>`;
  const content = await openFromMenu(page, site, `${await upload(page, site, { 'lakes.html': lakes })}/lakes.html`);
  // Whatever the test reads in the frame counts as a tap there.
  await expect.poll(() => [...problems]).toEqual([expect.stringMatching(/^Ignored call to 'prompt\(\)'/)]);
  problems.clear();
  // Each tap lands in the app and not in the file. The wait of 500 ms leaves room for about five
  // rounds of the timer, and a request that took the tap for its own would show up as a further
  // page.
  for (const elsewhere of [page.getByRole('heading', { name: 'Lakes' }), page.getByRole('tab', { name: 'Overview' })]) {
    await elsewhere.click();
    await page.waitForTimeout(500);
  }
  expect(context.pages()).toEqual([page]);

  // Going back to the tab shows the same file again. A real click on its link does open the
  // window, so what counts is where the user tapped.
  await page.getByRole('tab', { name: 'More' }).click();
  const opened = page.waitForEvent('popup');
  await content.getByRole('link').click();
  await expect(await opened).toHaveURL(OUTSIDE);
});

/** With these, the server refuses what the app asks for below the paths, and packages no longer open. */
const SPOIL = `
  async () => {
    for (const scope of ['/host.html', '/packages/']) {
      await navigator.serviceWorker.register('/config.js', { scope });
    }
    const domain = location.hostname.replace('content.', '');
    // The cookies of the page itself have one place.
    const { contentDocument } = document.body.appendChild(document.createElement('iframe'));
    for (const path of ['/service-worker.js', '/assets', '/']) {
      for (let index = 0; index < 9; index++) {
        contentDocument.cookie = index + 'x'.repeat(3000) + '=1; max-age=9999; domain=' + domain + '; path=' + path;
      }
    }
  }`;

test("a pupil's page works with a script, a form, links and what it stores, and spoils nothing", async ({
  page,
  context,
  site,
}) => {
  await context.route(OUTSIDE, (route) => route.fulfill({ body: 'Rivers of the world' }));
  await page.goto('/');
  await signIn(page);
  // The heading shows the stored entries together with the length and a missing key, so
  // properties, methods and the spreading of the storage are all tried. The script that tries to
  // spoil things runs last and writes 'Tried' whether it succeeds or fails.
  const lakes = `<h1></h1>
    <form><input name="lake" aria-label="Lake"><button>Save</button></form>
    <a href="#end">Down</a> <a href="${OUTSIDE}" target="_blank">Rivers</a>
    <div style="height: 3000px"></div><p id="end">The end</p><footer></footer>
    <script>
      const lake = new URLSearchParams(location.search).get('lake');
      if (lake) {
        localStorage.lake = lake;
        localStorage.setItem('visits', Number(localStorage.getItem('visits')) + 1);
      }
      const stored = { ...localStorage, length: localStorage.length, missing: localStorage.getItem('missing') };
      document.querySelector('h1').textContent = JSON.stringify(stored);
      const tell = () => (document.querySelector('footer').textContent = 'Tried');
      (${SPOIL})().then(tell, tell);
    </script>`;
  const address = `${await upload(page, site, { 'lakes.html': lakes })}/lakes.html`;
  const content = await openFromMenu(page, site, address);
  await expect(content.getByRole('heading')).toHaveText('{"length":0,"missing":null}');
  // Saving loads the file again with '?lake=Como'. The number of visits is missing at first, and
  // Number(null) is 0, so it becomes '1' and in the second round '2', kept as text. The length
  // stays 2, as the same two keys are written again.
  for (const [index, lake] of ['Como', 'Garda'].entries()) {
    await content.getByLabel('Lake').fill(lake);
    await content.getByRole('button').click();
    await expect(content.getByRole('heading')).toHaveText(
      `{"lake":"${lake}","visits":"${index + 1}","length":2,"missing":null}`,
    );
  }
  await content.getByRole('link', { name: 'Down' }).click();
  await expect(content.getByText('The end')).toBeInViewport();
  const opened = page.waitForEvent('popup');
  await content.getByRole('link', { name: 'Rivers' }).click();
  await expect(await opened).toHaveURL(OUTSIDE);
  await expect(content.getByText('Tried')).toBeVisible();

  await page.goBack();
  await expect(page.locator('page-core-viewer-iframe')).toHaveCount(0);
  // Whatever cookies the file tried to set, none is left once its page has been closed.
  expect(await context.cookies()).toEqual([]);
  await openPackage(page, readFixture());
  await expect(findPackage(page).getByRole('listitem')).toHaveCount(6);
});

test('a package keeps neither others from opening nor the app from its new version and languages @offline', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await waitForOfflineCopy(page);
  // 'Done' is written just when the script ran through without an error, so the spoiling has
  // really been carried out before the rest is checked.
  await openPackage(page, {
    'index.html': `<h1></h1><script>(${SPOIL})().then(() => (document.querySelector('h1').textContent = 'Done'))</script>`,
  });
  await expect(findPackage(page).getByRole('heading')).toHaveText('Done');
  // The script sets nine cookies on each of three paths. More than nine left means that they took
  // hold on more than one path.
  expect((await context.cookies()).length).toBeGreaterThan(9);
  await openPackage(page, readFixture());
  await expect(findPackage(page).getByRole('listitem')).toHaveCount(6);
  // The update asks the server for the script of the service worker and fails if that is refused,
  // which would fail the test here. The two files are then fetched through the app's page, and
  // both have to come back with 200.
  const answers = await page.evaluate(async () => {
    await (await navigator.serviceWorker.ready).update();
    return Promise.all(['lang/de.json', 'config.json'].map(async (file) => (await fetch(`/assets/${file}`)).status));
  });
  expect(answers).toEqual([200, 200]);
});

/** Shows what a package has stored before, and stores something. */
const DIARY = `<p></p>
  <script>
    document.querySelector('p').textContent = localStorage.getItem('diary') ?? 'Nothing stored';
    localStorage.setItem('diary', 'Dear diary');
    indexedDB.open('diary');
  </script>`;

test('what packages stored goes with the account, also when the app is closed right after', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await signIn(page);
  await openPackage(page, { 'index.html': DIARY });
  await expect(findPackage(page).getByText('Nothing stored')).toBeVisible();
  // No new file is given, so the page stored before runs again and has to find what it wrote the
  // first time.
  await openPackage(page, {});
  await expect(findPackage(page).getByText('Dear diary')).toBeVisible();

  // A text of the site can frame the page that forgets, but does not make it do so.
  const { origin } = new URL(
    page
      .frames()
      .find((frame) => frame.url().includes('/host.html'))!
      .url(),
  );
  // Frames the page that forgets from a page of the app, with the query that asks for forgetting.
  // Its 'ready' is awaited so that it has had its chance before the diary is looked for again.
  await page.evaluate(async (address) => {
    const frame = Object.assign(document.createElement('iframe'), { src: address });
    // The listener is set before the frame is added; otherwise an early 'ready' could pass unheard
    // and the waiting would not end.
    const isReady = new Promise((resolve) =>
      addEventListener('message', ({ data }) => data === 'ready' && resolve(data)),
    );
    document.body.append(frame);
    await isReady;
  }, `${origin}/packages/end.html?forget`);
  await openPackage(page, {});
  await expect(findPackage(page).getByText('Dear diary')).toBeVisible();

  await page.goto('/');
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Log out' }).click();
  const asked = page.getByRole('alertdialog').getByRole('button', { name: 'Log out' });
  await asked.click();
  await expect(page.getByRole('button', { name: 'Connect' })).toBeVisible();
  // The page is closed as soon as the user is logged out. The new one shares the storage of the
  // context, so whatever was not yet forgotten has to be gone before the package reads it.
  await page.close();
  const next = await context.newPage();
  await openPackage(next, {});
  await expect(findPackage(next).getByText('Nothing stored')).toBeVisible();
});

/** Tells where a package finds something again, and stores something in each place. */
const HOARD = `<p></p><iframe></iframe>
  <script type="module">
    const files = await navigator.storage.getDirectory();
    const { storageBuckets } = navigator;
    const stored = {
      cookie: document.cookie,
      local: localStorage.length,
      session: sessionStorage.length,
      databases: (await indexedDB.databases()).length,
      caches: (await caches.keys()).length,
      files: (await Array.fromAsync(files.keys())).length,
      buckets: (await storageBuckets.keys()).length,
    };
    const app = location.hostname.replace('content.', '');
    document.cookie = 'plain=1; max-age=9999';
    document.cookie = 'placed=1; max-age=9999; path=' + location.pathname + '; domain=' + app;
    // That page writes them where it likes.
    const places = ['/', '/packages', '/packages/'].flatMap((path) => [path, path + '; domain=' + app]);
    for (const [index, place] of [...places, '/; secure; partitioned'].entries()) {
      frames[0].document.cookie = index + '=1; max-age=9999; path=' + place;
    }
    frames[0].document.cookie = 'nameless; path=/packages';
    localStorage.diary = sessionStorage.diary = 'Dear diary';
    indexedDB.open('diary');
    await caches.open('diary');
    await files.getFileHandle('diary', { create: true });
    await storageBuckets.open('diary');
    const found = Object.keys(stored).filter((place) => stored[place]);
    document.querySelector('p').textContent = 'Found: ' + found + ' ' + stored.cookie;
  </script>`;

test('a package finds again what it has stored anywhere, and nothing once its user has left in another tab', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await signIn(page);
  const found = findPackage(page).locator('p');
  await openPackage(page, { 'index.html': HOARD });
  // Nothing may be found on the first start. The page looks around before it stores anything, so
  // its own entries don't count here.
  await expect(found).toHaveText('Found:');
  await openPackage(page, {});
  // The places come in the order in which the script lists them. 'session' is missing between
  // 'local' and 'databases' although it was written too: session storage doesn't outlast the
  // opening, the others do.
  await expect(found).toHaveText(/^Found: cookie,local,databases,caches,files,buckets .*plain=1; placed=1/);

  // The package is left, but its tab stays open while the user logs out in the other one.
  await page.goto('about:blank');
  const other = await context.newPage();
  await other.goto('/');
  await other.getByRole('tab', { name: 'More' }).click();
  await other.getByRole('button', { name: 'Log out' }).click();
  await other.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
  // The cookies may go a little later than the logout, so this waits before the tab that does the
  // work is closed.
  await expect.poll(() => context.cookies()).toEqual([]);
  await other.close();
  await openPackage(page, {});
  await expect(found).toHaveText('Found:');
});

test('a page that was left open goes on where it was, and gets nothing that is typed elsewhere', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  // The page does nothing at first. Once isEager is set, it takes the focus for its own field
  // every 20 ms.
  const lakes = `<input aria-label="Name"><div style="height: 3000px"></div>
    <script>
      const [name] = document.getElementsByTagName('input');
      let isEager = false;
      setInterval(() => isEager && (focus(), name.focus()), 20);
    </script>`;
  const address = `${await upload(page, site, { 'lakes.html': lakes })}/lakes.html`;
  const content = await openFromMenu(page, site, address);
  await content.getByLabel('Name').pressSequentially('Como');
  await content.locator('body').evaluate(() => scrollTo(0, 700));

  await page.getByRole('tab', { name: 'Overview' }).click();
  await page.getByRole('tab', { name: 'More' }).click();
  // Changing tabs must keep the frame alive: a fresh load would lose both the typed name and the
  // scroll position of 700.
  await expect(content.getByLabel('Name')).toHaveValue('Como');
  expect(await content.locator('body').evaluate(() => scrollY)).toBe(700);

  // Called as window.eval, the text runs in the global scope, where the variable that the page
  // declared with let can be reached; it is no property of the window.
  await content.locator('body').evaluate(() => window.eval('isEager = true'));
  await page.getByRole('tab', { name: 'Overview' }).click();
  await endSession(site);
  await page.getByRole('tab', { name: 'Courses', exact: true }).click();
  const password = page.getByRole('textbox', { name: 'Password' });
  await password.click();
  // The page is replaced by this message after grabbing the focus from its hidden tab. Typing
  // starts after that, so the focus is no longer fought over.
  await expect(page.locator('page-core-viewer-iframe')).toContainText("This part of the page can't be shown.");
  // The pause of 50 ms between keys is longer than the 20 ms of the timer, so a page that still
  // ran could take the focus between two letters, and the password would come out incomplete.
  await page.keyboard.type(LEARNER.password, { delay: 50 });
  await expect(password).toHaveValue(LEARNER.password);
});
