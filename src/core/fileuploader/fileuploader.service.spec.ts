import { TestBed } from '@angular/core/testing';
import { toLocalEntry } from '@core/services/file-entries';
import type { CoreFileEntry, CoreLocalFileEntry } from '@core/services/files.records';
import type { MemoryDevice } from '@testing/memory-device';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { CoreChosenFiles } from './chosen-files.service';
import { CoreFileUploaderProvider } from './fileuploader.service';

const FOLDER = 'mod_forum/12/reply-34';

let server: TestSite;
let device: MemoryDevice;
let uploader: CoreFileUploaderProvider;
let siteId: string;

beforeEach(async () => {
  const app = await startApp([]);
  ({ server, device } = app);
  siteId = app.site.getId();
  letUploadsThrough();
  uploader = TestBed.inject(CoreFileUploaderProvider);
});

const choose = (name: string, text: string) => TestBed.inject(CoreChosenFiles).keep(new File([text], name));
const readAll = (entries: readonly CoreLocalFileEntry[]) =>
  Promise.all(entries.map(async ({ name, fullPath }) => [name, await (await device.files.read(fullPath)).text()]));
const draftFiles = (itemid: number) =>
  server
    .control('read', { record: 'files', where: { area: 'draft', itemid } })
    .map((file) => ('content' in file ? [file.filename, file.mimetype, new TextDecoder().decode(file.content)] : []));

describe('uploading', () => {
  test('puts files of the device and of the site into one draft area, each under its own name', async () => {
    const first = await uploader.uploadFiles([choose('notes.txt', 'from the site')], siteId);
    const [{ filename }] = server.control('read', { record: 'files', where: { area: 'draft', itemid: first } }) as {
      filename: string;
    }[];
    const fileurl = `${server.address}/pluginfile.php/10003/user/draft/${first}/${filename}`;
    const done: number[] = [];

    const files: CoreFileEntry[] = [{ fileurl, filename, filepath: '/' }, choose('notes.txt', 'new')];
    const draft = await uploader.uploadFiles(files, siteId, { onProgress: (part) => done.push(part) });

    expect(draft).not.toBe(first);
    expect(draftFiles(draft)).toEqual([
      ['notes.txt', 'text/plain', 'from the site'],
      ['notes(1).txt', 'text/plain', 'new'],
    ]);
    expect(done).toEqual([0.5, 1]);
  });

  test('makes an empty draft area for no files, which no later upload gets into', async () => {
    const empty = await uploader.uploadFiles([], siteId);
    expect(await uploader.uploadFiles([choose('a.txt', 'a')], siteId)).not.toBe(empty);
    expect(draftFiles(empty)).toEqual([]);
  });

  test('fails with the reason of the site, or because it is not reached', async () => {
    const program = choose('game.exe', 'program');
    await expect(uploader.uploadFiles([program], siteId)).rejects.toMatchObject({
      kind: 'refused',
      errorcode: 'filerefused',
      error: expect.stringContaining('game.exe'),
    });
    const gone = { fileurl: `${server.address}/pluginfile.php/1/nothing/1/a.txt`, filename: 'a.txt', filepath: '/' };
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'local' });

    // Its answer must not be taken for the file.
    server.control('fail', { address: '/pluginfile.php/1/nothing/1/a.txt', kind: 'maintenance' });
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'maintenance' });

    server.reached = false;
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'unreachable' });
    await expect(uploader.uploadFiles([program], siteId)).rejects.toMatchObject({ kind: 'unreachable' });
  });
});

describe('files of an item that waits to be sent', () => {
  test('are exactly those of the list, after each save', async () => {
    const online = { fileurl: `${server.address}/pluginfile.php/1/a/1/a.txt`, filename: 'a.txt', filepath: '/' };
    const files = [online, choose('essay.txt', 'first'), choose('essay.txt', 'second')];
    expect(await uploader.storeFiles(FOLDER, files, siteId)).toEqual({ online: [online], offline: 2 });
    await uploader.clearTmpFiles(files);

    const stored = await uploader.getStoredFiles(FOLDER, siteId);
    expect(stored.every(({ offline }) => offline)).toBe(true);
    expect(await readAll(stored)).toEqual([
      ['essay(1).txt', 'second'],
      ['essay.txt', 'first'],
    ]);

    const corrected = [stored[0], choose('essay.txt', 'corrected')];
    await uploader.storeFiles(FOLDER, corrected, siteId);
    expect(await readAll(await uploader.getStoredFiles(FOLDER, siteId))).toEqual([
      ['essay(1).txt', 'second'],
      ['essay.txt', 'corrected'],
    ]);

    await uploader.deleteStoredFiles(FOLDER, siteId);
    expect(await uploader.getStoredFiles(FOLDER, siteId)).toEqual([]);
  });

  test('stay as they were when the new ones find no room', async () => {
    await uploader.storeFiles(FOLDER, [choose('old.txt', 'old')], siteId);
    const files = [choose('a.txt', 'a'), toLocalEntry('tmp/gone.txt')];
    await expect(uploader.storeFiles(FOLDER, files, siteId)).rejects.toThrow();
    expect(await readAll(await uploader.getStoredFiles(FOLDER, siteId))).toEqual([['old.txt', 'old']]);
  });

  test('are not deleted with what was only chosen', async () => {
    await uploader.storeFiles(FOLDER, [choose('kept.txt', 'kept')], siteId);
    const stored = await uploader.getStoredFiles(FOLDER, siteId);
    const chosen = choose('chosen.txt', 'chosen');
    await uploader.clearTmpFiles([...stored, chosen]);
    expect(await readAll(stored)).toEqual([['kept.txt', 'kept']]);
    await expect(device.files.read(chosen.fullPath)).rejects.toThrow();
  });
});

test('lists differ when a file was added, removed or replaced', async () => {
  const [a, b, otherA] = [choose('a', ''), choose('b', ''), choose('a', '')];
  const differ = (files: CoreFileEntry[], others: CoreFileEntry[]) => uploader.areFileListDifferent(files, others);
  expect([differ([a, b], [a, b]), differ([a], [a, b]), differ([a, b], [a]), differ([a], [otherA])]).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
