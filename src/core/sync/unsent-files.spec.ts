import { Injectable, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CoreFeature } from '@core/feature';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import type { CoreTableSchema } from '@core/services/database';
import { CoreError } from '@core/services/error';
import { getFileName } from '@core/services/file-entries';
import type { CoreFileEntry } from '@core/services/files.records';
import type { MemoryDevice } from '@testing/memory-device';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { CoreCronDelegate } from './cron-delegate.service';
import { type CoreFilesStep, CoreOfflineStore } from './offline-store';
import { CoreSyncServiceBase } from './sync-base';
import { syncFeature } from './sync.feature';
import { CoreSyncProvider } from './sync.service';
import type { CoreRowFiles } from './unsent-files.service';
import { CoreUnsentWork } from './unsent-work.service';

interface Letter {
  readonly id: number;
  readonly text: string;
  readonly files?: CoreRowFiles;
}

const LETTERS: CoreTableSchema = {
  name: 'letters',
  columns: [
    { name: 'id', type: 'INTEGER' },
    { name: 'text', type: 'TEXT' },
    { name: 'files', type: 'JSON' },
  ],
  primaryKeys: ['id'],
};

@Injectable({ providedIn: 'root' })
class LetterStore extends CoreOfflineStore<Letter> {
  constructor() {
    super(LETTERS);
  }

  protected override async withFiles(letter: Letter, step: CoreFilesStep): Promise<Letter> {
    return letter.files ? { ...letter, files: await step(letter.files) } : letter;
  }
}

let answer: () => unknown;
let sent: { text: string; callid: string; files?: CoreRowFiles }[];

@Injectable({ providedIn: 'root' })
class Letters extends CoreSyncServiceBase<Letter> {
  constructor() {
    super('Letters', 'core.mod_forum', 'letter_synced', inject(LetterStore));
  }

  override getSyncId({ id }: Letter): number {
    return id;
  }

  protected override async send({ text, files }: Letter, _siteId: string, callid: string): Promise<void> {
    sent.push({ text, files, callid });
    await answer();
  }
}

const lettersFeature: CoreFeature = { unsentWork: [{ table: LETTERS, sync: async () => Letters }] };

let server: TestSite;
let device: MemoryDevice;
let siteId: string;
let restart: () => Promise<unknown>;

beforeEach(async () => {
  const app = await startApp([lettersFeature, syncFeature]);
  ({ server, device, restart } = app);
  siteId = app.site.getId();
  letUploadsThrough();
  sent = [];
  answer = () => undefined;
});

const letters = () => TestBed.inject(Letters);
const choose = (name: string, content: BlobPart = name) =>
  TestBed.inject(CoreChosenFiles).keep(new File([content], name));
const MEGABYTE = 1024 * 1024;
const waiting = async () => (await letters().getStored(1))[0];
const filesOnDevice = () => device.files.list(`sites/${siteId}/unsent/chosen`);
const namesInDraft = (itemid: CoreRowFiles | undefined) =>
  server.state.records.files
    .filter((file) => file.area === 'draft' && file.itemid === itemid)
    .map(({ filename }) => filename);

const write = (text: string, files?: readonly CoreFileEntry[]) => letters().submit({ id: 1, text, files });
const fail = (kind: 'unreachable' | 'refused', errorcode?: string) => () => {
  throw new CoreError(kind, 'No.', errorcode);
};

test('files wait with their work, can be changed, and are uploaded when it is sent', async () => {
  server.reached = false;
  expect(await write('one', [choose('frog.txt'), choose('newt.txt')])).toBe(false);

  await restart();
  const opened = (await letters().store.readFiles(await waiting())).files as CoreFileEntry[];
  expect(opened.map(getFileName)).toEqual(['frog.txt', 'newt.txt']);
  await write('two', [opened[1], choose('toad.txt')]);
  expect(await filesOnDevice()).toHaveLength(2);

  server.reached = true;
  await letters().syncAll(siteId);
  expect(sent).toMatchObject([{ text: 'two' }]);
  expect(namesInDraft(sent[0].files)).toEqual(['newt.txt', 'toad.txt']);
  expect([await waiting(), await filesOnDevice()]).toEqual([undefined, []]);
});

test('where the network costs, words and small files leave, and large ones wait', async () => {
  server.reached = false;
  const photo = () => choose('frog.jpg', new Uint8Array(MEGABYTE));
  await write('one', [photo(), photo()]);
  await letters().submit({ id: 2, text: 'two', files: [photo()] });
  server.reached = true;
  const mayBeLarge = vi.spyOn(TestBed.inject(CoreCronDelegate), 'mayBeLarge').mockResolvedValue(false);
  await letters().syncAll(siteId);
  await letters().syncStored(1);
  expect(sent.map(({ text }) => text)).toEqual(['two']);
  mayBeLarge.mockResolvedValue(true);
  await letters().syncAll(siteId);
  expect(sent.map(({ text }) => text)).toEqual(['two', 'one']);
});

test('a form waits for its own thing alone', async () => {
  vi.spyOn(letters(), 'getSyncId').mockReturnValue(1);
  server.reached = false;
  await write('one', [choose('frog.txt')]);
  answer = fail('unreachable');
  await letters().submit({ id: 2, text: 'two' });
  server.reached = true;
  let arrive!: () => void;
  answer = () => new Promise<void>((resolve) => (arrive = resolve));
  const sending = letters().syncStored(1);
  await vi.waitFor(() => expect(sent.at(-1)).toMatchObject({ text: 'one' }));
  answer = () => undefined;
  expect((await letters().open({ id: 2 })).waiting).toBeUndefined();
  expect(sent.at(-1)).toMatchObject({ text: 'two' });
  arrive();
  await sending;
});

test('rows of the previous app keep the files that the site has', async () => {
  const newt = { filename: 'newt.txt', fileurl: 'https://school.example/newt.txt' } as CoreFileEntry;
  const row: Letter = { id: 1, text: 'one', files: { online: [newt] } };
  expect((await TestBed.inject(LetterStore).readFiles(row)).files).toEqual([newt]);
});

test('files go with the last that names them: the row, its draft, or nobody after a restart', async () => {
  server.reached = false;
  const file = choose('frog.txt');
  await write('one', [file]);
  await letters().store.keepDraft({ id: 1, text: 'two', files: [file] });
  await letters().store.discard((await waiting())!);
  expect(await filesOnDevice()).toHaveLength(1);
  await letters().store.endDraft({ id: 1, text: 'two', files: [file] });
  expect(await filesOnDevice()).toEqual([]);

  const [kept, left] = [choose('newt.txt'), choose('toad.txt')];
  await Promise.all([kept, left].map((chosen) => TestBed.inject(CoreChosenFiles).whenRead(chosen)));
  await letters().store.keepDraft({ id: 1, text: 'three', files: [kept] });
  const clean = async () =>
    TestBed.inject(CoreChosenFiles).deleteLeftovers(siteId, await TestBed.inject(CoreUnsentWork).readAll(siteId));
  await clean();
  expect(await filesOnDevice()).toHaveLength(2);
  await restart();
  await clean();
  expect(await filesOnDevice()).toHaveLength(1);
  const [draft] = await letters().getDrafts(1);
  expect((draft.files as CoreFileEntry[]).map(getFileName)).toEqual(['newt.txt']);
});

test('the same text keeps its id, changed text stays the same thing, and what has arrived is over', async () => {
  answer = fail('unreachable');
  await write('one');
  await write('one');
  await write('two');
  answer = fail('refused');
  await expect(write('three')).rejects.toMatchObject({ error: 'No.' });
  expect(await waiting()).toMatchObject({ text: 'two' });
  answer = fail('refused', 'alreadydone');
  await expect(write('four')).rejects.toMatchObject({ errorcode: 'alreadydone' });
  answer = () => undefined;
  await write('five');

  const ids = sent.map(({ callid }) => callid.split('.'));
  expect(ids[1]).toEqual(ids[0]);
  expect(new Set(ids.map(([, content]) => content)).size).toBe(5);
  expect(ids.map(([thing]) => thing === ids[0][0])).toEqual([true, true, true, true, true, false]);
});

test('work whose files the site refuses later stays with them, and the user is told', async () => {
  server.reached = false;
  await write('one', [choose('virus.exe')]);
  server.reached = true;
  await letters().syncAll(siteId);
  expect([sent, await filesOnDevice()]).toMatchObject([[], [{}]]);
  expect(await letters().getRefused(1)).toHaveLength(1);
  expect(await TestBed.inject(CoreSyncProvider).getWarnings('Letters', 1, siteId)).toHaveLength(1);
});
