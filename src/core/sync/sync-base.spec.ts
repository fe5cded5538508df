import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { CoreSyncServiceBase } from './sync-base';
import { CoreSyncProvider } from './sync.service';

const COMPONENT = 'AddonModSurvey';

@Injectable({ providedIn: 'root' })
class SurveySync extends CoreSyncServiceBase {
  constructor() {
    super(COMPONENT, 'survey');
  }

  syncSurvey(id: number, send: (siteId: string) => Promise<unknown>, siteId: string): Promise<unknown> {
    return this.syncItem(id, send, siteId);
  }

  syncAllSurveys(work: (siteId: string) => Promise<unknown>, siteId?: string): Promise<void> {
    return this.syncOnSites('all surveys', work, siteId);
  }

  async refuse(id: number, name: string, text: string, siteId: string): Promise<void> {
    await this.keepWarning(id, this.getDeletedWarning(name, new CoreError('refused', 'Too late.')), text, siteId);
  }
}

const showErrorModal = vi.fn(async () => {});

beforeEach(async () => {
  showErrorModal.mockClear();
  new MemoryDevice().startApp([], { providers: [{ provide: CoreDomUtilsProvider, useValue: { showErrorModal } }] });
  await storeAccount('one');
  await storeAccount('two');
});

test('an item of a site is synchronised once at a time', async () => {
  const service = TestBed.inject(SurveySync);
  let finish!: (result: string) => void;
  const send = vi.fn(() => new Promise<string>((resolve) => (finish = resolve)));
  const first = service.syncSurvey(1, send, 'one');
  const second = service.syncSurvey(1, send, 'one');
  const waited = vi.fn();
  const waiting = service.waitForSync('1', 'one').then(waited);

  expect(await service.syncSurvey(1, async () => 'other site', 'two')).toBe('other site');
  expect(service.isSyncing(1, 'one')).toBe(true);
  expect(waited).not.toHaveBeenCalled();

  finish('sent');
  expect(await Promise.all([first, second])).toEqual(['sent', 'sent']);
  await waiting;
  expect(send).toHaveBeenCalledOnce();
  expect(service.isSyncing(1, 'one')).toBe(false);
});

test('an item is due when it was never sent, when sending failed and after the interval', async () => {
  const service = TestBed.inject(SurveySync);
  expect(await service.isSyncNeeded(1, 'one')).toBe(true);

  const unreachable = new CoreError('unreachable', 'No connection');
  await expect(service.syncSurvey(1, () => Promise.reject(unreachable), 'one')).rejects.toBe(unreachable);
  await service.waitForSync(1, 'one');
  expect(await service.isSyncNeeded(1, 'one')).toBe(true);

  await service.syncSurvey(1, async () => 'sent', 'one');
  expect(await service.isSyncNeeded(1, 'one')).toBe(false);
  expect(await service.isSyncNeeded(1, 'two')).toBe(true);

  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + service.syncInterval);
  expect(await service.isSyncNeeded(1, 'one')).toBe(true);
  now.mockRestore();

  await TestBed.inject(CoreSyncProvider).forgetSyncTimes('one');
  expect(await service.isSyncNeeded(1, 'one')).toBe(true);
});

test('an item stays blocked until the last page has released it', async () => {
  const service = TestBed.inject(SurveySync);
  const sync = TestBed.inject(CoreSyncProvider);
  const send = vi.fn(async () => 'sent');
  sync.blockOperation(COMPONENT, 1, 'player');
  sync.blockOperation(COMPONENT, 1, 'player');
  sync.blockOperation(COMPONENT, 1, 'editor');

  for (const operation of ['player', 'editor', 'unknown', 'player']) {
    expect(await service.isSyncNeeded(1, 'one'), operation).toBe(false);
    await expect(service.syncSurvey(1, send, 'one')).rejects.toMatchObject({ error: 'core.errorsyncblocked' });
    sync.unblockOperation(COMPONENT, 1, operation);
  }

  expect(await service.isSyncNeeded(1, 'one')).toBe(true);
  expect(await service.syncSurvey(1, send, 'one')).toBe('sent');
  expect(send).toHaveBeenCalledOnce();
});

test('a site that fails does not stop the others', async () => {
  const service = TestBed.inject(SurveySync);
  const done: string[] = [];
  const work = async (siteId: string) => {
    if (siteId === 'one') {
      throw new Error('broken');
    }
    await new Promise((resolve) => setTimeout(resolve));
    done.push(siteId);
  };

  await expect(service.syncAllSurveys(work)).rejects.toThrow('broken');
  expect(done).toEqual(['two']);
  await service.syncAllSurveys(work, 'two');
  expect(done).toEqual(['two', 'two']);
});

test('refused work is shown once, with its text, whenever its item opens next', async () => {
  const service = TestBed.inject(SurveySync);
  await service.refuse(1, 'First survey', '1 < 2\nas ever', 'one');
  await service.refuse(1, 'First survey', '<p>Some <b>other</b> answer</p>', 'one');
  await service.refuse(2, 'Second survey', '', 'one');

  await service.showWarnings(1, 'two');
  expect(showErrorModal).not.toHaveBeenCalled();

  await service.showWarnings(1, 'one');
  await service.showWarnings(1, 'one');
  expect(showErrorModal).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/1 &lt; 2<br>as ever[^]*<b>other<\/b>/));
});
