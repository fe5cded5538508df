import { inject } from '@angular/core';
import { type CoreColumnValue, type CoreRecord, type CoreTableSchema, insert } from '@core/services/database';
import { removeFileKeys } from '@core/sites/site-address';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { KeyValueStore } from '@platform/key-value-store';
import type { Statement } from '@platform/sql/sql-database';
import { DRAFTS } from './drafts.table';
import type { CoreRowAnswer, CoreRowState } from './row-state';
import { CoreStoredDrafts } from './stored-drafts.service';

export type CoreOfflineRow<Row> = Row & CoreRowState;

/** What every table of unsent work has besides its own columns. */
export const ROAD_COLUMNS: CoreTableSchema['columns'] = [
  { name: 'callid', type: 'TEXT' },
  { name: 'answer', type: 'JSON' },
  { name: 'tried', type: 'BOOLEAN' },
];

/** The names of rows that a full device could not delete: none of them may be sent any more. */
const DELETED = 'core_rows_gone';
/** With the id of the account: what left from a form on a full device, and may have arrived, by the names of the rows. */
const TRIED = 'core_rows_tried ';

/** The rows of a table of unsent work, one for each key. */
export abstract class CoreRows<Row extends object> {
  protected readonly drafts = inject(CoreStoredDrafts);
  protected readonly sites = inject(CoreSitesProvider);
  private readonly keyValues = inject(KeyValueStore);
  /** With it the names of all drafts of this table begin. */
  protected readonly draftsName: string;

  /**
   * @param seen the field that holds what the user saw of the item when writing, such as the time of its last change. For
   *   rows that replace what others may have changed
   */
  protected constructor(
    private readonly table: CoreTableSchema,
    readonly seen?: keyof Row & string,
  ) {
    this.draftsName = `${table.name} `;
  }

  /** The rows whose fields have these values, in the order in which they were stored. */
  async find(values: Partial<Row> = {}, siteId?: string): Promise<CoreOfflineRow<Row>[]> {
    const database = await this.sites.getSiteDb(siteId);
    const all = (await database.getAllRecords<CoreRecord>(this.table.name)).map((record) => this.read(record));
    const names = this.listDeleted();
    const deleted = all.filter(({ callid }) => names.includes(callid));
    await Promise.all(deleted.map((row) => this.delete(row, siteId)));
    const rows = all.filter((row) => !deleted.includes(row));
    return rows.filter((row) => (Object.keys(values) as (keyof Row)[]).every((name) => row[name] === values[name]));
  }

  /** The row of a thing, which the fields of its key name. */
  async findRow(thing: Partial<Row>, siteId?: string): Promise<CoreOfflineRow<Row> | undefined> {
    const [row] = await this.find(this.getKey(thing) as Partial<Row>, siteId);
    return row;
  }

  /** A row that was made in a form takes the place of its draft: both happen, or neither. */
  async save(row: CoreOfflineRow<Row>, siteId?: string, isTyped = false): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const draft = isTyped ? this.nameVersion(row) : null;
    askToKeep();
    await database.batch([...this.write(row), [`delete from ${DRAFTS.name} where id = ?`, [draft]]]);
    this.noteDeleted(row.callid, false);
    if (draft) {
      this.drafts.forgetLeft(draft, siteId);
    }
  }

  /** The row belongs to its form again, and `earlier` stands in its place. */
  async turnIntoDraft(row: Row, earlier?: CoreOfflineRow<Row>, siteId?: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const [conditions, values] = this.where(row);
    await database.batch([
      earlier ? this.insert(earlier) : [`delete from ${this.table.name} where ${conditions}`, values],
      insert(DRAFTS.name, { id: this.nameVersion(row), value: toColumn(this.strip(row)) }),
    ]);
    this.drafts.forgetLeft(this.nameVersion(row), siteId);
  }

  /** Notes what the site said. What the user has written since stays. */
  async setAnswer(
    row: CoreOfflineRow<Row>,
    answer: CoreRowAnswer,
    siteId?: string,
    callid = row.callid,
  ): Promise<void> {
    await this.set(row, { answer: toColumn(answer), callid }, siteId);
  }

  /** The site has it. `version` is what there is to see of the item since: what is typed from now on builds on it. */
  async setTaken(row: CoreOfflineRow<Row>, version: unknown, siteId?: string): Promise<void> {
    const seen = this.seen && version !== undefined && { [this.seen]: toColumn(version) };
    await this.set(row, { answer: '{}', ...seen }, siteId);
  }

  async setTried(row: CoreOfflineRow<Row>, siteId?: string): Promise<void> {
    await this.set(row, { tried: 1 }, siteId);
  }

  /** What a full device has tried to send of the thing. It outlives a restart, as the draft does. */
  findTry(thing: Partial<Row>, siteId: string): CoreOfflineRow<Row> | undefined {
    return this.listTries(siteId)[this.nameRow(thing)];
  }

  /** Without a row there is none any more. */
  noteTry(thing: Partial<Row>, siteId: string, row?: CoreOfflineRow<Row>): void {
    if ((row || this.findTry(thing, siteId)) && !this.sites.hasLeft(siteId)) {
      const tries = { ...this.listTries(siteId), [this.nameRow(thing)]: row };
      this.keyValues.set(TRIED + siteId, removeFileKeys(JSON.stringify(tries)));
    }
  }

  /** Whether the site would get the same. It is not told when something was written. */
  isSame(row: Row, other: Row): boolean {
    const write = (values: Row) =>
      removeFileKeys(JSON.stringify({ ...this.strip(values), timecreated: 0, timemodified: 0 }));
    return write(row) === write(other);
  }

  async delete(row: Row & Partial<CoreRowState>, siteId?: string): Promise<void> {
    const [conditions, values] = this.where(row);
    const database = await this.sites.getSiteDb(siteId);
    const deleting = database.query(`delete from ${this.table.name} where ${conditions}`, values);
    const isDeleted = await tryToStore(deleting);
    await (row.callid ? this.noteDeleted(row.callid, !isDeleted) : deleting);
  }

  /** The same text for rows that take each other's place. */
  nameRow(row: Partial<Row>): string {
    return this.draftsName + JSON.stringify(this.getKey(row));
  }

  /** The name of its draft. What was typed over another version of the item is another one. */
  protected nameVersion(row: Partial<Row>): string {
    return `${this.nameRow(row)} ${this.seen ? JSON.stringify(row[this.seen] ?? null) : ''}`;
  }

  /** The row, with what else is stored of it: all of it, or nothing. */
  protected write(row: CoreOfflineRow<Row>): Statement[] {
    return [this.insert(row)];
  }

  private listTries(siteId: string): Readonly<Record<string, CoreOfflineRow<Row> | undefined>> {
    return JSON.parse(this.keyValues.get(TRIED + siteId) ?? '{}');
  }

  private listDeleted(): readonly string[] {
    return JSON.parse(this.keyValues.get(DELETED) ?? '[]');
  }

  private noteDeleted(callid: string, isDeleted: boolean): void {
    const deleted = this.listDeleted();
    if (deleted.includes(callid) !== isDeleted) {
      this.keyValues.set(
        DELETED,
        JSON.stringify(isDeleted ? [...deleted, callid] : deleted.filter((other) => other !== callid)),
      );
    }
  }

  private insert(row: CoreOfflineRow<Row>): Statement {
    const values = Object.entries(row).map(([name, value]) => [name, toColumn(value)]);
    return insert(this.table.name, Object.fromEntries(values));
  }

  private async set(row: CoreOfflineRow<Row>, columns: CoreRecord, siteId?: string): Promise<void> {
    const [conditions, values] = this.where(row);
    const changes = Object.keys(columns).map((name) => `${name} = ?`);
    const sql = `update ${this.table.name} set ${changes.join()} where ${conditions}`;
    await (await this.sites.getSiteDb(siteId)).query(sql, [...Object.values(columns), ...values]);
  }

  /** What finds the row. One that was read, or sent, is no more what the user has written in its place since. */
  private where(row: Partial<CoreOfflineRow<Row>>): [conditions: string, values: CoreColumnValue[]] {
    const key = Object.entries(this.getKey(row));
    const conditions = key.map(([name]) => `${name} is ?`);
    const values = key.map(([, value]) => value);
    return row.callid
      ? [[...conditions, 'ifnull(callid, ?) = ?'].join(' and '), [...values, row.callid, row.callid]]
      : [conditions.join(' and '), values];
  }

  /** The row without what only the road knows. */
  private strip(row: Row): object {
    const values = row as Record<string, unknown>;
    return Object.fromEntries(this.table.columns.map(({ name }) => [name, values[name] ?? null]));
  }

  /** The previous app had no types: what it has left may need more care. */
  protected read(record: CoreRecord): CoreOfflineRow<Row> {
    const columns = [...this.table.columns, ...ROAD_COLUMNS];
    const values = columns.map(({ name, type }) => [name, fromColumn(record[name], type)]);
    // The previous app gave its rows none.
    const callid = record['callid'] ?? JSON.stringify([this.table.name, this.getKey(record as Partial<Row>)]);
    return { ...Object.fromEntries(values), callid };
  }

  /** As it is stored. */
  private getKey(row: Partial<Row>): CoreRecord {
    const values = row as CoreRecord;
    return Object.fromEntries(this.table.primaryKeys!.map((name) => [name, clean(values[name])]));
  }
}

function toColumn(value: unknown): CoreColumnValue {
  if (typeof value === 'boolean') {
    return Number(value);
  }
  return clean(typeof value === 'object' && value ? JSON.stringify(value) : (value as CoreColumnValue));
}

function clean(value: CoreColumnValue): CoreColumnValue {
  return typeof value === 'string' ? removeFileKeys(value) : value;
}

function fromColumn(value: CoreColumnValue, type: string): unknown {
  if (type === 'BOOLEAN') {
    return Boolean(value);
  }
  return type === 'JSON' ? parseObject(value) : value;
}

/** Nothing for anything else, which only the previous app could have left there. */
function parseObject(value: CoreColumnValue): object | null {
  try {
    const parsed: unknown = JSON.parse(String(value));
    return typeof parsed === 'object' ? parsed : null;
  } catch {
    return null;
  }
}

/**
 * A browser that has not promised to keep what lies here deletes all of it when other pages need the room, also work that
 * waits. Some ask their user, who has just written something.
 */
function askToKeep(): void {
  navigator.storage?.persist?.().catch(() => undefined);
}
