/*
 * Drives the upgrade through whole starts of the app, on a device and legacy stores that live in
 * memory, and checks the conversion of single records with a table of cases. The start tests
 * prepare what the device holds, call `startApp`, then read the databases, the noted version and
 * the steps that ran. Within a test, `device` and `legacy` stay the same over several starts, so a
 * second start meets what the first one left. `beforeEach` replaces both.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { emulatorFeature } from '@core/emulator/emulator.feature';
import type { CoreFeature } from '@core/feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigProvider } from '@core/services/config.service';
import type { CoreTableSchema } from '@core/services/database';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { sitesFeature } from '@core/sites/sites.feature';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { syncFeature } from '@core/sync/sync.feature';
import { type LegacyRecord, LegacyStores } from '@platform/legacy-stores';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { openTestSite } from '@testing/test-site';
import { convertRecord } from './convert-record';
import { CoreUpdateManagerProvider } from './update-manager.service';
import { updateFeature } from './update.feature';
import type { CoreTableMigration } from './update.records';

/**
 * Holds records by store name, then by table name. Tests fill and read `stores` directly: a
 * cleared table is a missing key, while its store still counts as present when no table is left in
 * it.
 */
class MemoryStores extends LegacyStores {
  readonly stores: Record<string, Record<string, LegacyRecord[]>> = {};

  override async has(store: string): Promise<boolean> {
    return store in this.stores;
  }

  /**
   * A store or table that no test filled reads as empty, so features can register tables that a
   * test does not mention.
   */
  override async read(store: string, table: string): Promise<LegacyRecord[]> {
    return this.stores[store]?.[table] ?? [];
  }

  /**
   * Rejects if the store itself is unknown, but a missing table is no error.
   */
  override async clear(store: string, table: string): Promise<void> {
    delete this.stores[store][table];
  }
}

/** Like many tables of unsent work it has no key that would keep a row from being there twice. */
const NOTES: CoreTableSchema = {
  name: 'notes',
  columns: [
    { name: 'courseid', type: 'INTEGER', notNull: true },
    { name: 'content', type: 'TEXT' },
  ],
};
/**
 * Its handler resolves to the function without calling it, just as the dynamic import in
 * `updateFeature` does.
 */
const notesFeature: CoreFeature = {
  siteTables: [NOTES],
  handlers: { CoreUpdateManagerProvider: async () => registerNotes },
};
const UPGRADED = [sitesFeature, updateFeature, syncFeature, filepoolFeature, courseFeature, emulatorFeature];
/**
 * Lies between the steps 3400 and 3700 of `registerNotes`, so 3700 is not due until a test
 * installs that version.
 */
const INSTALLED = 3600;

let device: MemoryDevice;
let legacy: MemoryStores;
/**
 * The versions whose steps ran, in the order in which they ran. `registerNotes` empties it again,
 * so after several upgrades it tells of the last one.
 */
let steps: string[];

async function startApp(versioncode = INSTALLED): Promise<void> {
  device.startApp([...UPGRADED, notesFeature], {
    configuration: { versioncode },
    providers: [{ provide: LegacyStores, useValue: legacy }],
  });
  await TestBed.inject(CoreInitDelegate).ready();
}

function registerNotes(): void {
  const updates = TestBed.inject(CoreUpdateManagerProvider);
  updates.registerSiteTableMigration({ name: 'qva_notes', newName: NOTES.name });
  steps = [];
  // Deliberately out of order, to show that the manager sorts them. Coming from 2015 with 3600
  // installed, 2016 and then 3400 are due, and 3700 is not.
  for (const version of [3400, 2016, 3700]) {
    updates.registerVersionStep(version, async () => void steps.push(`${version}`));
  }
}

/**
 * Properties in `more` replace whole values and are not merged into them: a site given `{ infos: {
 * version } }` has no `fullname` any more.
 */
function legacySite(id: string, more: LegacyRecord = {}): LegacyRecord {
  const siteurl = 'https://school.example';
  const infos = { siteurl, username: id, fullname: `User ${id}`, version: '2020061500', functions: [] };
  return { id, siteurl, token: `token ${id}`, privatetoken: `private ${id}`, infos, $$hash: 1, ...more };
}

async function readNotes(siteId: string): Promise<object[]> {
  return (await TestBed.inject(CoreSitesProvider).getSiteDb(siteId)).getAllRecords(NOTES.name);
}

/**
 * Asks for the service at each call, because a test may have started the app again since the last
 * one. Without a noted version the answer is 0.
 */
const readVersion = () => TestBed.inject(CoreConfigProvider).get('version_applied', 0);

beforeEach(() => {
  // Outlives the objects made anew below, so it has to be emptied by hand.
  localStorage.clear();
  openTestSite();
  device = new MemoryDevice();
  legacy = new MemoryStores();
  steps = [];
});

// The cases in turn: without any rules, `$$key` is dropped, true becomes 1, an array becomes JSON
// and undefined becomes null. With types, even a plain text under "object" is written as JSON, a
// missing "boolean" gives 0, and `other` goes because `filterFields` lacks it. A date that cannot
// be read gives null. `complete` adds the id 7 although the filter has cut the old id 99. Renaming
// a column that the record lacks leaves an existing one of the new name alone.
test.each<{ table: Partial<CoreTableMigration>; old: LegacyRecord; row: object }>([
  {
    table: {},
    old: { id: 1, $$key: 2, done: true, tags: ['a'], text: undefined },
    row: { id: 1, done: 1, tags: '["a"]', text: null },
  },
  {
    table: {
      fields: [
        { name: 'at', type: 'date' },
        { name: 'data', newName: 'info', type: 'object' },
        { name: 'triggered', type: 'boolean' },
        { name: 'both', delete: true },
      ],
      filterFields: ['at', 'info', 'triggered'],
    },
    old: { at: new Date(5000), data: 'text', both: 'a#b', other: 1 },
    row: { at: 5000, info: '"text"', triggered: 0 },
  },
  { table: { fields: [{ name: 'at', type: 'date' }] }, old: { at: 'soon' }, row: { at: null } },
  {
    table: { filterFields: ['title'], complete: ({ data }) => ({ id: (data as { eventid: number }).eventid }) },
    old: { id: 99, title: 'Trip', data: { eventid: 7 } },
    row: { id: 7, title: 'Trip' },
  },
  { table: { fields: [{ name: 'siteid', newName: 'siteId' }] }, old: { siteId: 'kept' }, row: { siteId: 'kept' } },
])('a record becomes a row: $row', ({ table, old, row }) => {
  expect(convertRecord(old, { name: 'table', ...table })).toEqual(row);
});

test('a new device opens no database before its first page, and has the installed version afterwards', async () => {
  const query = vi.spyOn(device.databases, 'query');
  const batch = vi.spyOn(device.databases, 'batch');
  const createTables = vi.spyOn(device.databases, 'createTables');
  await startApp();
  // With neither legacy data nor sites, the handler puts off noting the version until the first
  // page has shown.
  expect(query).not.toHaveBeenCalled();
  expect(batch).not.toHaveBeenCalled();
  expect(createTables).not.toHaveBeenCalled();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  // Polled because the handler does not wait for this write, so nothing signals its end.
  await expect.poll(readVersion).toBe(INSTALLED);
  expect(steps).toEqual([]);
});

test('accounts move with their unsent work, their secrets hidden, and the steps since their version run in order', async () => {
  // The old `config` table carries the version 2015, which the manager reads only after the move.
  // Without it the version would be 0, for which no step is due.
  legacy.stores['QuorvelMobile'] = {
    config: [{ name: 'version_applied', value: 2015 }],
    sites: [
      legacySite('one'),
      legacySite('two', { infos: { version: '2014010100' } }),
      legacySite('out', { token: '' }),
    ],
    current_site: [{ id: 1, siteid: 'one' }],
    files_queue: [
      { siteId: 'one', fileId: 'f', url: 'https://a.example/b.pdf', links: [{ component: 'c' }], sortorder: 1 },
    ],
  };
  legacy.stores['Site-one'] = {
    qva_notes: [{ courseid: 1, content: 'Unsent' }],
    sync: [{ component: 'c', id: 3, time: 9 }],
    qv_emulator_last_received_notification: [{ component: 'qvaMessagesPushSimulation', id: 7, timecreated: 5 }],
  };
  legacy.stores['Site-two'] = { qva_notes: [{ courseid: 2, content: 'Unsent too' }] };
  // No account has this id. The manager goes through the ids of the stored sites, so it does not
  // ask for this store.
  legacy.stores['Site-gone'] = { qva_notes: [{ courseid: 3 }] };
  await startApp();

  const sites = TestBed.inject(CoreSitesProvider);
  expect(sites.getCurrentSite()).toMatchObject({ id: 'one', token: 'token one', privateToken: 'private one' });
  // The `infos` of site `two` have no full name, so it sorts first, with an empty one.
  expect((await sites.getSortedSites()).map(({ fullName }) => fullName)).toEqual(['', 'User one', 'User out']);
  expect((await sites.getSite('two')).isLoggedOut()).toBe(true);
  expect(await readNotes('one')).toEqual([{ courseid: 1, content: 'Unsent' }]);
  expect(await readNotes('two')).toEqual([{ courseid: 2, content: 'Unsent too' }]);
  const seen = await (await sites.getSiteDb('one')).getAllRecords('core_emulator_last_received_notification');
  expect(seen).toEqual([{ component: 'AddonMessagesPushSimulation', id: 7, timecreated: 5 }]);

  const database = TestBed.inject(CoreAppProvider).getDB();
  // Reads the rows as they are stored, since the sites service above hands the tokens out
  // readable.
  expect(JSON.stringify(await database.getAllRecords('sites'))).not.toMatch(/token one|private one/);
  expect(await database.getAllRecords('filepool_files_queue')).toMatchObject([
    { fileId: 'f', links: '[{"component":"c"}]' },
  ]);
  // The old copies must be gone too, or the tokens would still lie there in plain text.
  expect(JSON.stringify(legacy.stores)).not.toContain('token');
  expect(steps).toEqual(['2016', '3400']);
  expect(await readVersion()).toBe(INSTALLED);
});

test('what could not be moved moves at the next start, beside the rows that came meanwhile', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  legacy.stores['QuorvelMobile'] = { sites: [legacySite('one')], config: [{ name: 'version_applied', value: 3500 }] };
  legacy.stores['Site-one'] = {
    qva_notes: [{ courseid: 1, content: 'Unsent' }],
    filepool: [
      { fileId: 'a', url: 'old' },
      { fileId: 'b', url: 'old' },
    ],
    files_links: [{ component: 'c', componentId: 1, fileId: 'a', componentAndId: 'c#1' }],
  };
  const read = vi.spyOn(legacy, 'read');
  // Fails for one table and answers for the others as before, so that a single start has both
  // moved and unmoved tables.
  read.mockImplementation(async (store, table) => {
    if (table === 'filepool') {
      throw new Error('unreadable');
    }
    return legacy.stores[store]?.[table] ?? [];
  });
  await startApp();
  expect(error.mock.calls.flat().join(' ')).toContain('Error migrating table filepool to filepool_files:');
  // One table failed, so `moveLegacyData` answered false and `noteVersion` was not called. The
  // 3500 came over with the old `config` table.
  expect(await readVersion()).toBe(3500);
  expect(await readNotes('one')).toHaveLength(1);
  const database = await TestBed.inject(CoreSitesProvider).getSiteDb('one');
  // Has the same `fileId` as a record that still waits in the old store. The newer row must win,
  // while `b` is added beside it.
  await database.insertRecord('filepool_files', { fileId: 'a', url: 'new' });

  read.mockRestore();
  await startApp();
  const files = await (await TestBed.inject(CoreSitesProvider).getSiteDb('one')).getAllRecords('filepool_files');
  expect(files).toMatchObject([
    { fileId: 'a', url: 'new' },
    { fileId: 'b', url: 'old' },
  ]);
  // A second move of this table would show as two rows, as it has no key to prevent them.
  expect(await readNotes('one')).toHaveLength(1);
  expect(await readVersion()).toBe(INSTALLED);
});

test('a record that its new table does not take keeps neither the others back nor the upgrade from ending', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  legacy.stores['QuorvelMobile'] = { sites: [legacySite('one')] };
  // One note lacks the course that its column demands, and the id "all" does not fit
  // `course_status`, so in both tables one record is taken and one is not.
  legacy.stores['Site-one'] = {
    qva_notes: [{ courseid: 1, content: 'Unsent' }, { content: 'Of no course' }],
    course_status: [
      { id: 'all', status: 'downloaded' },
      { id: '2', status: 'downloaded' },
    ],
    check_updates_times: [{ courseid: { id: 2 }, time: 5 }],
  };
  await startApp();
  expect(await readNotes('one')).toEqual([{ courseid: 1, content: 'Unsent' }]);
  const database = await TestBed.inject(CoreSitesProvider).getSiteDb('one');
  expect(await database.getAllRecords('course_status')).toMatchObject([{ id: 2 }]);
  // A table of which no record was taken stays in the old store, whereas those that lost single
  // records are cleared. Neither keeps the version from being noted.
  expect(Object.keys(legacy.stores['Site-one'])).toEqual(['check_updates_times']);
  expect(await readVersion()).toBe(INSTALLED);
});

test('a start that breaks off after a table was written does not write it again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  legacy.stores['QuorvelMobile'] = { sites: [legacySite('one')] };
  // Two equal records on purpose: both must arrive, so comparing contents would be no way to tell
  // what was already written.
  legacy.stores['Site-one'] = { qva_notes: [{ courseid: 1 }, { courseid: 1 }] };
  // Breaks off between writing the new rows and removing the old ones. A next start that wrote
  // them again would end with four rows instead of two.
  const clear = vi.spyOn(legacy, 'clear').mockRejectedValue(new Error('closed'));
  await startApp();
  clear.mockRestore();
  await startApp();
  expect(await readNotes('one')).toHaveLength(2);
  expect(legacy.stores['Site-one']).toEqual({});
});

test('a step that fails runs again at the next start, and keeps no later one from running', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await startApp();
  await storeAccount('one');
  await TestBed.inject(CoreConfigProvider).set('version_applied', 2010);
  // Makes a step of one of the real features fail, not one of those in `registerNotes`, which must
  // run all the same.
  const files = vi.spyOn(device.files, 'list').mockRejectedValue(new Error('broken'));
  const database = await TestBed.inject(CoreSitesProvider).getSiteDb('one');
  await database.insertRecord('filepool_files', { fileId: 'a', path: 'sites/one/a', url: 'https://a.example/a.pdf' });
  await startApp();
  expect(steps).toEqual(['2016', '3400']);
  // `runSteps` rejects after all steps have ended, so the version stays and the next start finds
  // the same steps due.
  expect(await readVersion()).toBe(2010);
  files.mockRestore();
  await startApp();
  expect(await readVersion()).toBe(INSTALLED);
  await startApp(3700);
  // Coming from 3600, the earlier steps are no longer due.
  expect(steps).toEqual(['3700']);
});
