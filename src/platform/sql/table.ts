import type { Row } from './sql-database';

export interface TableColumn {
  readonly name: string;
  /** JSON lies there as text, true and false as 1 and 0. */
  readonly type: 'TEXT' | 'INTEGER' | 'JSON' | 'BOOLEAN';
  readonly primaryKey?: boolean;
  readonly notNull?: boolean;
  readonly unique?: boolean;
}

export interface TableSchema {
  readonly name: string;
  readonly columns: readonly TableColumn[];
  /** The columns of a composite key. */
  readonly primaryKeys?: readonly string[];
}

const TYPES = { TEXT: 'TEXT', INTEGER: 'INTEGER', JSON: 'TEXT', BOOLEAN: 'INTEGER' } as const;

export function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

/**
 * Makes the table, or gives that of an earlier version of the app its new columns, which its rows leave empty. `known`
 * are the columns that the database has.
 */
export function createOrGrow({ name, columns, primaryKeys }: TableSchema, known: readonly Row[]): string[] {
  const found = known.filter(({ table }) => table === name).map(({ column }) => column);
  if (found.length) {
    const added = columns.filter((column) => !found.includes(column.name));
    return added.map((column) => `alter table ${quote(name)} add column ${quote(column.name)} ${TYPES[column.type]}`);
  }
  const parts = columns.map((column) =>
    [
      quote(column.name),
      TYPES[column.type],
      column.primaryKey && 'primary key',
      column.notNull && 'not null',
      column.unique && 'unique',
    ]
      .filter((part) => part)
      .join(' '),
  );
  if (primaryKeys) {
    parts.push(`primary key (${primaryKeys.map(quote).join(', ')})`);
  }
  return [`create table ${quote(name)} (${parts.join(', ')})`];
}
