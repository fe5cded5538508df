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
import { CoreOfflineStore } from './offline-store';
import { type CoreFilesStep, CoreOfflineSync } from './offline-sync';
import { CoreSyncProvider } from './sync.service';
import type { CoreRowFiles } from './unsent-files.service';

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
}

let answer: () => void;
let sent: { text: string; callid: string; files?: CoreRowFiles }[];

@Injectable({ providedIn: 'root' })
class Letters extends CoreOfflineSync<Letter> {
  protected override readonly makesNew = true;

  constructor() {
    super('Letters', 'core.mod_forum', 'letter_synced', inject(LetterStore));
  }

  override getSyncId({ id }: Letter): number {
    return id;
  }

  protected override getName({ text }: Letter): string {
    return text;
  }

  protected override getFolder({ id }: Letter): string {
    return `letters/${id}`;
  }

  protected override async withFiles(letter: Letter, step: CoreFilesStep): Promise<Letter> {
    return letter.files ? { ...letter, files: await step(letter.files) } : letter;
  }

  protected override async send({ text, files }: Letter, _siteId: string, callid: string): Promise<void> {
    sent.push({ text, files, callid });
    answer();
  }
}

const lettersFeature: CoreFeature = { unsentWork: [{ table: LETTERS, sync: async () => Letters }] };

let server: TestSite;
let device: MemoryDevice;
let siteId: string;
let restart: () => Promise<unknown>;

beforeEach(async () => {
  const app = await startApp([lettersFeature]);
  ({ server, device, restart } = app);
  siteId = app.site.getId();
  letUploadsThrough();
  sent = [];
  answer = () => undefined;
});

const letters = () => TestBed.inject(Letters);
const choose = (name: string) => TestBed.inject(CoreChosenFiles).keep(new File([name], name));
const waiting = async () => (await letters().getStored(1))[0];
const filesOnDevice = () => device.files.list(`sites/${siteId}/unsent/letters/1`);
const namesInDraft = (itemid: CoreRowFiles | undefined) =>
  server.state.records.files
    .filter((file) => file.area === 'draft' && file.itemid === itemid)
    .map(({ filename }) => filename);

test('files wait with their work, can be changed, and are uploaded when it is sent', async () => {
  server.reached = false;
  expect(await letters().submit({ id: 1, text: 'one', files: [choose('frog.txt'), choose('newt.txt')] })).toBe(false);
  expect(await waiting()).toMatchObject({ files: { online: [], offline: 2 } });

  await restart();
  const opened = (await letters().readFiles(await waiting())).files as CoreFileEntry[];
  expect(opened.map(getFileName)).toEqual(['frog.txt', 'newt.txt']);
  await letters().submit({ id: 1, text: 'two', files: [opened[1], choose('toad.txt')] });

  server.reached = true;
  await letters().syncAll(siteId);
  expect(sent).toMatchObject([{ text: 'two' }]);
  expect(namesInDraft(sent[0].files)).toEqual(['newt.txt', 'toad.txt']);
  expect([await waiting(), await filesOnDevice()]).toEqual([undefined, []]);
});

test('discarded work leaves no files', async () => {
  server.reached = false;
  await letters().submit({ id: 1, text: 'one', files: [choose('frog.txt')] });
  await letters().discard((await waiting())!);
  expect([await waiting(), await filesOnDevice()]).toEqual([undefined, []]);
});

test('changed work keeps the id that the site may know, until the site refuses it', async () => {
  const fail = (kind: 'unreachable' | 'refused') => () => {
    throw new CoreError(kind, 'No.');
  };
  answer = fail('unreachable');
  await letters().submit({ id: 1, text: 'one' });
  answer = fail('refused');
  await expect(letters().submit({ id: 1, text: 'two' })).rejects.toMatchObject({ error: 'No.' });
  expect(await waiting()).toMatchObject({ text: 'one' });
  answer = () => undefined;
  await letters().submit({ id: 1, text: 'three' });

  const [first, second, third] = sent.map(({ callid }) => callid);
  expect(second).toBe(first);
  expect(third).not.toBe(first);
});

test('work whose files the site refuses later is gone with them, and the user is told', async () => {
  server.reached = false;
  await letters().submit({ id: 1, text: 'one', files: [choose('virus.exe')] });
  server.reached = true;
  await letters().syncAll(siteId);
  expect([sent, await waiting(), await filesOnDevice()]).toEqual([[], undefined, []]);
  expect(await TestBed.inject(CoreSyncProvider).getWarnings('Letters', 1, siteId)).toHaveLength(1);
});
