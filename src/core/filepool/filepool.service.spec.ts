/*
 * Runs the pool against a test site and a device in memory, and checks what it answers, which
 * requests went out and which bytes lie on the device. Before each test a new app starts and is
 * told that its first page was shown; then the test puts files on the site and asks the pool for
 * them. Showing or queueing a file returns before the file is here, so the tests poll with
 * vi.waitFor, or wait for the item or for an empty queue table.
 */
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CoreFeature } from '@core/feature';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { LARGEST_OF_OTHERS, MOST_OF_OTHERS } from '@core/services/large-transfer';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { TABS } from '@platform/entrance';
import { toLocalPath } from '@platform/files/local-address';
import { TabOwner } from '@platform/tab-owner';
import { fileAddress, storeFile } from '@site/files';
import type { StoredFile } from '@site/records/files';
import type { MemoryDevice } from '@testing/memory-device';
import { type TestApp, startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { zipSync } from 'fflate';
import { CoreDownloadProgress } from './download-progress.service';
import { filepoolFeature } from './filepool.feature';
import { CoreFilepoolProvider } from './filepool.service';
import { FILES, QUEUE } from './filepool.tables';

const COMPONENT = 'mod_page';

/**
 * Tells the pool which part of an icon's address is its revision, so that /user/icon/1/ and
 * /user/icon/2/ are two revisions of one file instead of two files.
 */
const iconsFeature: CoreFeature = {
  register: () =>
    inject(CorePluginFileDelegate).registerHandler({
      name: 'Icons',
      component: 'user',
      getComponentRevisionRegExp: () => /\/user\/icon\/(\d+)\//,
      getComponentRevisionReplace: () => '/user/icon/0/',
    }),
};

let app: TestApp;
let server: TestSite;
let device: MemoryDevice;
let pool: CoreFilepoolProvider;
let siteId: string;

/**
 * Has to be called again after each app.restart, since pool would otherwise still be the instance
 * of the app before it. The pool queues what is shown only after the first page, so without the
 * second line no shown picture would ever be downloaded.
 */
function showFirstPage(): void {
  pool = TestBed.inject(CoreFilepoolProvider);
  TestBed.inject(CoreInitDelegate).firstPageShown();
}

/** Puts a file on the site, in place of one with its name. */
function put(path: string, content: string | Uint8Array<ArrayBuffer>, revision = 1): CoreDownloadableFile {
  // Without a slash lastIndexOf gives -1, so end is 0: the folder becomes "/" and the whole path
  // is the name. "img/a.png" gives "/img/" and "a.png".
  const end = path.lastIndexOf('/') + 1;
  const file: StoredFile = {
    contextid: 7,
    component: 'user',
    area: 'icon',
    filepath: `/${path.slice(0, end)}`,
    filename: path.slice(end),
    mimetype: 'text/plain',
    timemodified: revision,
    content: typeof content === 'string' ? new TextEncoder().encode(content) : content,
  };
  storeFile(server.state, file);
  return { ...file, fileurl: fileAddress(server.address, file) };
}

async function read(address: string): Promise<string> {
  return (await device.files.read(toLocalPath(address))).text();
}

/** Other servers answer so. */
function answerElsewhere(answer: (name: string) => Promise<Response>): void {
  // Taken before the stub replaces the global, so that requests to the site still reach it and do
  // not call the stub again.
  const askSite = fetch;
  vi.stubGlobal('fetch', (address: string, init?: RequestInit) =>
    address.startsWith(server.address) ? askSite(address, init) : answer(address.split('/').at(-1)!),
  );
}

/**
 * Waits until no row is left in the queue, whether its file came or was refused. The table belongs
 * to the app, so rows of all sites count.
 */
async function endQueue(): Promise<void> {
  const database = TestBed.inject(CoreAppProvider).getDB();
  await vi.waitFor(async () => expect(await database.countRecords(QUEUE.name)).toBe(0));
}

/**
 * Counts only requests for files at the test site. Those to other servers do not appear here.
 */
const asked = () => server.control('calls', {}).filter(({ address }) => address?.startsWith('/pluginfile.php'));

beforeEach(async () => {
  app = await startApp([filepoolFeature, iconsFeature]);
  ({ server, device } = app);
  siteId = app.site.getId();
  showFirstPage();
});

test('a file is downloaded once, and has one copy across its revisions', async () => {
  const old = put('notes.txt', 'old', 1).fileurl;
  // Neither a picture nor tapped, so the file is not queued and the remote address comes back.
  expect(await pool.getSrcByUrl(siteId, old)).toBe(old);
  const heard: (number | undefined)[] = [];
  const follow = vi.spyOn(TestBed.inject(CoreDownloadProgress), 'follow');
  pool.onFileProgress(siteId, old, (done) => heard.push(done));
  // onFileProgress identifies the file before it follows the download. Without this wait the
  // download could begin unheard, and the 0 expected below would be missed.
  await vi.waitFor(() => expect(follow).toHaveBeenCalled());
  expect(await pool.getFileState(siteId, old)).toBe('notondevice');
  // The two calls differ in key and item but mean one file: they share a single request, and both
  // items are linked to the copy.
  const [address, again] = await Promise.all([
    pool.downloadUrl(siteId, `${old}?key=secret`, false, COMPONENT, 1),
    pool.downloadUrl(siteId, old, false, COMPONENT, 2),
  ]);
  expect(address).toBe(again);
  expect(address).toMatch(/\/notes\.txt$/);
  expect(asked()).toHaveLength(1);
  expect(heard.at(0)).toBe(0);
  // The end of a download is told by a call without a number.
  expect(heard.at(-1)).toBeUndefined();
  expect(await pool.getSrcByUrl(siteId, old)).toBe(address);
  expect(await pool.getFileState(siteId, old)).toBe('downloaded');

  const { fileurl: renewed } = put('notes.txt', 'new', 2);
  expect(await pool.getFileState(siteId, renewed)).toBe('stale');
  // With ignoreStale the outdated copy is returned as it is, without asking the site.
  expect(await read(await pool.downloadUrl(siteId, renewed, true))).toBe('old');
  server.reached = false;
  expect(await read(await pool.downloadUrl(siteId, renewed))).toBe('old');
  server.reached = true;
  // A page of the site is no text, nor is a record.
  const { pathname: place } = new URL(renewed);
  server.control('fail', { address: place, status: 200 });
  expect(await read(await pool.downloadUrl(siteId, renewed))).toBe('old');
  server.control('answer', { address: place, answer: { kind: 'session', error: 'Not for you.' } });
  expect(await read(await pool.downloadUrl(siteId, renewed))).toBe('old');
  // Each prepared answer above served one request, so this one gets the real file.
  expect(await read(await pool.downloadUrl(siteId, renewed))).toBe('new');
  expect(await pool.getFilesSize(siteId, COMPONENT, 1)).toBe(3);
  // Both contents have 3 bytes, so a total of 3 shows that the new copy took the place of the old
  // one.
  expect(await device.files.size(`sites/${siteId}`)).toBe(3);

  await pool.deleteFiles(siteId, COMPONENT, 1);
  expect(await pool.getFileState(siteId, old)).toBe('downloaded');
  // The first deletion left the file because item 2 still showed it. With the last link gone, the
  // copy goes too.
  await pool.deleteFiles(siteId, COMPONENT, 2);
  expect(await pool.getFileState(siteId, old)).toBe('notondevice');
  expect(await device.files.size(`sites/${siteId}`)).toBe(0);
});

test('a picture that is shown is kept, and the queue goes on after a restart', async () => {
  const { fileurl } = put('picture.png', 'pixels');
  server.reached = false;
  await pool.addToQueueByUrl(siteId, put('later.txt', 'later').fileurl, COMPONENT, 1);
  // The failed wait leaves the file in the queue, which the restarted app then takes up again.
  await expect(pool.waitForFiles(siteId, COMPONENT, 1)).rejects.toMatchObject({ kind: 'unreachable' });

  await app.restart();
  showFirstPage();
  server.reached = true;
  // As a picture it is downloaded in the background, so this first call still gives the remote
  // address.
  expect(await pool.getSrcByUrl(siteId, fileurl, COMPONENT, 2, 0, true, true)).toBe(fileurl);
  await vi.waitFor(async () => expect(await pool.getSrcByUrl(siteId, fileurl)).not.toBe(fileurl));
  expect(await pool.getFilesSize(siteId, COMPONENT, 1)).toBe(5);
  expect(await pool.getFilesSize(siteId, COMPONENT, 2)).toBe(6);
});

test('a file of the queue is not fetched again by whoever asks for it when it has just come', async () => {
  const remove = vi.spyOn(TestBed.inject(CoreAppProvider).getDB(), 'deleteRecords');
  // Instead of the first deletion someone waits for the item, at the moment when the file is here
  // but its row is still in the queue. Later calls delete as usual.
  remove.mockImplementationOnce(() => pool.waitForFiles(siteId, COMPONENT, 1));
  await pool.addToQueueByUrl(siteId, put('frogs.txt', 'Seven.').fileurl, COMPONENT, 1);
  await vi.waitFor(() => expect(remove).toHaveBeenCalledTimes(2));
  expect(asked()).toHaveLength(1);
});

test('a file that stays in the queue is not taken up again at once', async () => {
  const remove = vi.spyOn(TestBed.inject(CoreAppProvider).getDB(), 'deleteRecords');
  // No row can be deleted, so the file stays queued though it has come. A queue that took it up
  // again at once would ask many times within the 200 ms below.
  remove.mockRejectedValue(new Error('The database is closed'));
  await pool.addToQueueByUrl(siteId, put('frogs.txt', 'Seven.').fileurl, COMPONENT, 1);
  await vi.waitFor(() => expect(remove).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(asked()).toHaveLength(1);
});

test('the queue rests while another tab has the databases', async () => {
  // Plays the part of another tab that asks for the databases. This tab has to give them up before
  // the file is queued.
  new BroadcastChannel(TABS).postMessage({ type: 'hand over' });
  await vi.waitFor(() => expect(TestBed.inject(TabOwner).state()).toBe('elsewhere'));
  await pool.addToQueueByUrl(siteId, put('frogs.txt', 'Seven.').fileurl, COMPONENT, 1);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(asked()).toHaveLength(0);
});

test('a picture of a server that refuses this app is asked for once, until the user wants it', async () => {
  const picture = 'https://b.org/picture.png';
  const download = vi.spyOn(device.files, 'download');
  const show = () => pool.getSrcByUrl(siteId, picture, COMPONENT, 1, 0, true, true);
  await show();
  await vi.waitFor(() => expect(download).toHaveBeenCalledTimes(1));
  await endQueue();
  await show();
  // A second file passes through the queue, which gives the refused picture a chance to be asked
  // for again. The wait succeeds although the picture was shown for the same item.
  await pool.addToQueueByUrl(siteId, put('other.txt', 'other').fileurl, COMPONENT, 1);
  await pool.waitForFiles(siteId, COMPONENT, 1);
  expect(download.mock.calls.filter(([{ address }]) => address === picture)).toHaveLength(1);
  // Showing the picture hides the refusal, but whoever asks for the file itself is told.
  await expect(pool.downloadUrl(siteId, picture)).rejects.toMatchObject({ kind: 'refused' });
});

test('of other servers only what is known to be small is kept, and the rest is never asked for again', async () => {
  const large = new Uint8Array(LARGEST_OF_OTHERS + 1);
  // The size is what the server declares, not what it sends: endless.png declares none, large.png
  // declares one byte too many, and packed.png declares 20 but sends more than the limit.
  const answers: Record<string, [content: BodyInit, size?: number, type?: string]> = {
    'endless.png': ['pixels'],
    'large.png': ['pixels', large.length],
    'packed.png': [large, 20],
    'picture.png': ['pixels', 6],
    // It does not speak for the site.
    'record.json': ['{"kind":"session"}', 18, 'application/json'],
  };
  const names = Object.keys(answers);
  const askedElsewhere: string[] = [];
  answerElsewhere(async (name) => {
    askedElsewhere.push(name);
    const [content, size, type = 'image/png'] = answers[name];
    return new Response(content, { headers: { 'Content-Type': type, ...(size && { 'Content-Length': `${size}` }) } });
  });
  // The path looks like that of a file at the site; only the server differs.
  const findAddress = (name: string) => `https://b.org/pluginfile.php/${name}`;
  const others = names.map((name) => ({ fileurl: findAddress(name), filename: name, filepath: '/' }));
  // As large as what is refused from others, but the limit does not hold for the site's own files.
  const film = put('film.mp4', large);
  const downloadAll = async () => {
    await pool.addFilesToQueue(siteId, [...others, film], COMPONENT, 1);
    await pool.waitForFiles(siteId, COMPONENT, 1);
    expect(await pool.getFileState(siteId, film.fileurl)).toBe('downloaded');
    // waitForFiles does not wait for files of other servers, so their end is awaited separately.
    await endQueue();
    const states = await Promise.all(names.map((name) => pool.getFileState(siteId, findAddress(name))));
    expect(names.filter((_, index) => states[index] === 'downloaded')).toEqual(['picture.png', 'record.json']);
  };
  await downloadAll();
  // The second round after a restart shows that refusals are stored and not just held in memory.
  await app.restart();
  showFirstPage();
  await downloadAll();
  await expect(pool.downloadUrl(siteId, findAddress('large.png'))).rejects.toMatchObject({ kind: 'refused' });
  // One request for each name over both rounds and the direct download, so large.png was refused
  // without being asked for again.
  expect(askedElsewhere).toEqual(names);
});

test('a text that names any number of pictures of other servers does not fill the device', async () => {
  const download = vi.spyOn(device.files, 'download');
  answerElsewhere(async () => new Response('pixels', { headers: { 'Content-Length': '6' } }));
  const show = async (name: string) => {
    await pool.getSrcByUrl(siteId, `https://b.org/${name}.png`, COMPONENT, 1, 0, true, true);
    // The picture is queued in the background. Without this wait the table could still be empty,
    // and endQueue would return too early.
    await vi.waitFor(() => expect(download).toHaveBeenCalled());
    await endQueue();
  };
  await show('first');
  const database = await TestBed.inject(CoreSitesProvider).getSiteDb(siteId);
  // Makes the one stored picture count as the whole allowance, without downloading that much.
  await database.updateRecords(FILES.name, { size: MOST_OF_OTHERS }, { isexternalfile: 1 });
  await pool.addToQueueByUrl(siteId, 'https://b.org/second.png', COMPONENT, 1);
  await endQueue();
  expect(download).toHaveBeenCalledOnce();
  const { fileurl } = put('notes.txt', 'notes');
  await pool.downloadUrl(siteId, fileurl, false, COMPONENT, 1);
  await pool.downloadUrl(siteId, 'https://b.org/wanted.png', false, COMPONENT, 1);
  // The first picture, the notes and the wanted picture: the allowance stops the queue, but
  // neither the site's files nor what is asked for directly.
  expect(download).toHaveBeenCalledTimes(3);
});

test('files of an account that has gone leave the queue', async () => {
  const file = { siteId: 'gone', fileId: 'a', url: 'https://b.org/a.png', path: 'sites/gone/downloads/a/a.png' };
  const database = TestBed.inject(CoreAppProvider).getDB();
  // One row for a file of another server and one for a file of the site, as both kinds must leave
  // the queue when their account cannot be found.
  await database.insertRecord(QUEUE.name, { ...file, isexternalfile: 1 });
  await database.insertRecord(QUEUE.name, { ...file, fileId: 'b', isexternalfile: 0 });
  await pool.addToQueueByUrl(siteId, put('notes.txt', 'notes').fileurl, COMPONENT, 1);
  await endQueue();
});

test('other servers that do not answer keep no file of the site waiting', async () => {
  // These requests never settle, so a queue that waited for them would never reach the notes,
  // which are queued last.
  answerElsewhere(() => new Promise(() => {}));
  for (const name of ['a', 'b', 'c', 'd']) {
    await pool.addToQueueByUrl(siteId, `https://b.org/${name}.png`, COMPONENT, 1);
  }
  const { fileurl } = put('notes.txt', 'notes');
  await pool.addToQueueByUrl(siteId, fileurl, COMPONENT, 1);
  await vi.waitFor(async () => expect(await pool.getFileState(siteId, fileurl)).toBe('downloaded'));
  await pool.waitForFiles(siteId, COMPONENT, 1);
});

test('the picture of people who have none stays with the site, and fails no download', async () => {
  const download = vi.spyOn(device.files, 'download');
  await pool.addToQueueByUrl(siteId, `${server.address}/theme/image.php`, COMPONENT, 1);
  await pool.waitForFiles(siteId, COMPONENT, 1);
  expect(download).not.toHaveBeenCalled();
});

test('what the site refuses is no file, and the others come all the same', async () => {
  // The replacement turns the content into {"1":1} and so on, 7 bytes each. Two files that arrive
  // make the 14 bytes below.
  const [one, missing, three] = ['1', '2', '3'].map((name) => put(`${name}.json`, '{"kind":1}'.replace('kind', name)));
  const { pathname } = new URL(missing.fileurl);
  server.control('fail', { address: pathname, kind: 'refused', error: 'Not for you.' });
  await pool.addFilesToQueue(siteId, [one, missing, three], COMPONENT, 1);
  await expect(pool.waitForFiles(siteId, COMPONENT, 1)).rejects.toMatchObject({ error: 'Not for you.' });
  expect(await pool.getFilesSize(siteId, COMPONENT, 1)).toBe(14);
  expect(await pool.getFileState(siteId, missing.fileurl)).toBe('notondevice');
  // Only once: it was told.
  await pool.waitForFiles(siteId, COMPONENT, 1);
  // With the added letter the address names a file that the site does not have.
  await expect(pool.downloadUrl(siteId, `${missing.fileurl}x`)).rejects.toMatchObject({ kind: 'refused' });
});

test('a package lies in one folder, without files that it lost', async () => {
  const page = put('index.html', '<img src="img/a.png">');
  const picture = put('img/a.png', 'pixels');
  const single = await pool.downloadUrl(siteId, picture.fileurl);
  const download = (files: CoreDownloadableFile[]) =>
    pool.downloadPackage(siteId, `${server.address}/mod/1`, files, COMPONENT, 1);
  // Before the download the folder is unknown, and the pool fails by itself with a local error.
  await expect(pool.getPackageDirUrlByUrl(siteId, `${server.address}/mod/1`)).rejects.toMatchObject({ kind: 'local' });
  await download([page, picture]);
  const folder = await pool.getPackageDirUrlByUrl(siteId, `${server.address}/mod/1`);
  expect(await read(`${folder}/img/a.png`)).toBe('pixels');
  expect(await pool.getSrcByUrl(siteId, picture.fileurl)).toBe(`${folder}/img/a.png`);
  // The copy in the package replaces the single one, so that the picture does not take its space
  // twice.
  await expect(read(single)).rejects.toMatchObject({ name: 'NotFoundError' });
  // One request for the picture and one for the page: the package used the copy that was already
  // here.
  expect(asked()).toHaveLength(2);

  await download([page]);
  await expect(read(`${folder}/img/a.png`)).rejects.toMatchObject({ name: 'NotFoundError' });
  // Names that lead out of the package's folder, or that name no file in it, are refused before
  // anything is stored under them.
  for (const name of ['..', '', '..\\out.txt']) {
    await expect(download([{ ...page, filename: name }])).rejects.toMatchObject({ kind: 'local' });
  }
  await pool.deleteFiles(siteId, COMPONENT, 1);
  expect(await device.files.size(`sites/${siteId}`)).toBe(0);
});

test('an archive is unpacked, renewed and refused when it is broken', async () => {
  const bytes = (text: string) => new TextEncoder().encode(text);
  const pack = (name: string, text: string, revision: number) =>
    put('package.zip', zipSync({ [name]: bytes(text) }) as Uint8Array<ArrayBuffer>, revision).fileurl;
  const first = pack('a/index.html', 'one', 1);
  // Two items ask for the same archive at once and share one request and one folder.
  await Promise.all([1, 2].map((item) => pool.downloadArchive(siteId, first, 'mod_scorm', item)));
  expect(asked()).toHaveLength(1);
  expect(await read(`${await pool.getPackageDirUrlByUrl(siteId, first)}/a/index.html`)).toBe('one');
  const second = pack('index.html', 'second', 2);
  await pool.downloadArchive(siteId, second, 'mod_scorm', 1);
  // Only the 6 bytes of "second" remain. Had a/index.html of the first revision stayed, there
  // would be 9, and the archive itself would add more.
  expect(await device.files.size(`sites/${siteId}`)).toBe(6);
  // Item 2 did not ask for the renewal, but it shares the folder and so has the new content.
  expect(await pool.getFilesSize(siteId, 'mod_scorm', 2)).toBe(6);

  for (const name of ['../out.html', '/out.html']) {
    await expect(pool.downloadArchive(siteId, pack(name, 'bad', 3), 'mod_scorm', 1)).rejects.toMatchObject({
      kind: 'local',
      error: 'core.filebroken',
    });
  }
  // A broken archive leaves the folder of the last good one untouched, and the address of the
  // first revision still finds it.
  expect(await read(`${await pool.getPackageDirUrlByUrl(siteId, first)}/index.html`)).toBe('second');
  expect(await device.files.size(`sites/${siteId}`)).toBe(6);
});
