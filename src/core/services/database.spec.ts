/*
 * Tests CoreDatabase on databases in memory, from plain reading and writing to failures, deletion
 * and new columns. Tables are declared first and then used through the same object. Tests that spy
 * on the storage, or open it a second time, create the MemoryDatabases themselves; the others take
 * a ready database from createDatabase.
 */
import { MemoryDatabases } from '@testing/memory-databases';
import { CoreDatabase, type CoreTableSchema } from './database';

/**
 * The notNull of text gives the tests a way to make an insert fail.
 */
const NOTES = {
  name: 'notes',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'text', type: 'TEXT', notNull: true },
    { name: 'sent', type: 'INTEGER' },
  ],
} as const;

/**
 * The key spans two columns, so rows may share an addon as long as their siteid differs.
 */
const LINKS = {
  name: 'links',
  columns: [
    { name: 'siteid', type: 'TEXT' },
    { name: 'addon', type: 'TEXT' },
    { name: 'number', type: 'INTEGER' },
  ],
  primaryKeys: ['siteid', 'addon'],
} as const;

function createDatabase(): CoreDatabase {
  const database = new CoreDatabase(new MemoryDatabases(), 'test');
  // NOTES stands here twice, since declaring a table again must do no harm.
  database.createTablesFromSchema([NOTES, LINKS, NOTES]);
  return database;
}

test('keeps rows, replaces those with the same key, and finds them by values that must all match', async () => {
  const database = createDatabase();
  await database.insertRecords('notes', [
    { id: 1, text: 'one', sent: null },
    { id: 2, text: 'two', sent: 1 },
    { id: 3, text: 'two', sent: null },
  ]);
  await database.insertRecord('notes', { id: 1, text: 'first', sent: 0 });
  await database.insertRecord('links', { siteid: 'a', addon: 'forum', number: 1 });
  // Same siteid and addon as the row before, so number 2 replaces number 1, while the row of site
  // b is added.
  await database.insertRecord('links', { siteid: 'a', addon: 'forum', number: 2 });
  await database.insertRecord('links', { siteid: 'b', addon: 'forum', number: 3 });

  expect(await database.getRecord('notes', { id: 1 })).toEqual({ id: 1, text: 'first', sent: 0 });
  // In SQL, `= null` matches no row, so a null condition needs a test of its own. Rows 2 and 3
  // have the text, and row 3 alone has no value in sent.
  expect(await database.getRecords('notes', { text: 'two', sent: null })).toEqual([{ id: 3, text: 'two', sent: null }]);
  expect(await database.getAllRecords('links')).toMatchObject([{ number: 2 }, { number: 3 }]);
  await expect(database.getRecord('notes', { id: 9 })).rejects.toMatchObject({ kind: 'local', error: '' });

  // New values come first, conditions second. Rows 2 and 3 match; once row 1 is deleted, both
  // remaining rows have sent 1.
  await database.updateRecords('notes', { sent: 1 }, { text: 'two' });
  await database.deleteRecords('notes', { id: 1 });
  expect(await database.countRecords('notes')).toBe(2);
  expect(await database.countRecords('notes', { sent: 1 })).toBe(2);
});

test('takes values and names as they are', async () => {
  const database = createDatabase();
  // The quote would end a text literal if the value were put into the statement itself. Finding
  // one row shows that it went in and was compared as plain data.
  const text = `'); drop table notes; --`;
  await database.insertRecord('notes', { id: 1, text });
  expect(await database.countRecords('notes', { text })).toBe(1);
  // The quotes in this name must not end the quoted name, or the rest would become a condition
  // that holds for every row. As a whole it is just an unknown column.
  await expect(database.getRecords('notes', { '1" = 1 or "1': 1 })).rejects.toThrow('no such column');
});

test('inserts all of several records or none', async () => {
  const database = createDatabase();
  // The first record is valid and the second breaks the notNull of text. The count of 0 below
  // shows that the first was not kept either.
  const records = [
    { id: 1, text: 'good' },
    { id: 2, text: null },
  ];
  await expect(database.insertRecords('notes', records)).rejects.toThrow();
  await database.insertRecords('notes', []);
  expect(await database.countRecords('notes')).toBe(0);
});

test('asks once for all rows of a table without any, until something is written there', async () => {
  const databases = new MemoryDatabases();
  const database = new CoreDatabase(databases, 'test');
  database.createTablesFromSchema([NOTES]);
  const query = vi.spyOn(databases, 'query');
  expect(await database.getAllRecords('notes')).toEqual([]);
  expect(await database.getAllRecords('notes')).toEqual([]);
  // Two reads but one query: the second empty list comes from what the first one found.
  expect(query).toHaveBeenCalledTimes(1);
  // Both ways of writing must end the remembered emptiness, including a batch, where the table is
  // named just in the SQL text.
  const writes = [
    () => database.insertRecord('notes', { id: 1, text: 'one' }),
    () => database.batch([['insert into notes (id, text) values (1, ?)', ['one']]]),
  ];
  for (const write of writes) {
    // What was asked before the change tells nothing of the time after it.
    const early = database.getAllRecords('notes');
    // Started before the early read is awaited. If that read's empty answer were still remembered
    // after the write, the next read would miss the new row.
    const writing = write();
    expect(await early).toEqual([]);
    await writing;
    expect(await database.getAllRecords('notes')).toMatchObject([{ text: 'one' }]);
    // Frees id 1, which the plain insert of the next round needs, and the read after it makes the
    // table known as empty again.
    await database.deleteRecords('notes');
    expect(await database.getAllRecords('notes')).toEqual([]);
  }
});

test('tries again to create tables that could not be created', async () => {
  const databases = new MemoryDatabases();
  const database = new CoreDatabase(databases, 'test');
  database.createTablesFromSchema([NOTES]);
  // Set after the tables were declared, so it takes effect because declaring does not create them
  // at once. Just one call fails; later ones reach the real method.
  vi.spyOn(databases, 'createTables').mockRejectedValueOnce(new Error('full'));
  await expect(database.countRecords('notes')).rejects.toThrow('full');
  // Succeeds only if the failed creation was not kept as the final result.
  expect(await database.countRecords('notes')).toBe(0);
});

test('stays deleted when work that was under way goes on', async () => {
  const databases = new MemoryDatabases();
  const database = new CoreDatabase(databases, 'test');
  database.createTablesFromSchema([NOTES]);
  await database.insertRecord('notes', { id: 1, text: 'secret' });
  await database.delete();
  // The old object must refuse this write, or it could bring data back after the deletion.
  await expect(database.insertRecord('notes', { id: 2, text: 'late' })).rejects.toMatchObject({ kind: 'cancelled' });
  // A new object of the same name on the same storage, which would see any row left behind.
  const next = new CoreDatabase(databases, 'test');
  next.createTablesFromSchema([NOTES]);
  expect(await next.countRecords('notes')).toBe(0);
});

test('a later version adds its columns to the tables that are there', async () => {
  const databases = new MemoryDatabases();
  // Each call stands for a start of the app: a new CoreDatabase on the same storage, with the
  // columns of that version.
  const open = (columns: CoreTableSchema['columns']) => {
    const database = new CoreDatabase(databases, 'test');
    database.createTablesFromSchema([{ name: 'notes', columns }]);
    return database;
  };
  await open(NOTES.columns.slice(0, 1)).insertRecord('notes', { id: 1 });
  // Row 1 is already there without a text, so the added column has to accept null in it despite
  // notNull. SQLite treats a type named JSON as numeric and would store '12' as a number, yet the
  // text must come back as text.
  const database = open([...NOTES.columns, { name: 'extra', type: 'JSON' }]);
  await database.insertRecord('notes', { id: 2, text: 'two', extra: '12' });
  expect(await database.getAllRecords('notes')).toEqual([
    { id: 1, text: null, sent: null, extra: null },
    { id: 2, text: 'two', sent: null, extra: '12' },
  ]);
});
