import type { CoreRecord } from '@core/services/database';
import type { LegacyRecord } from '@platform/legacy-stores';

/** How the upgrade moves one table of the previous app into a database of this one. */
export interface CoreTableMigration {
  /** Name of the old table. */
  readonly name: string;
  /** Name of the new one, if it differs. */
  readonly newName?: string;
  readonly fields?: readonly CoreFieldMigration[];
  /** The columns to keep, by their new names. Without them all are kept for which the new table has a column. */
  readonly filterFields?: readonly string[];
  /** For columns that the old table lacked: what they get, from the old record. */
  readonly complete?: (legacyRecord: LegacyRecord) => CoreRecord;
  /** For old records that are one in the new table. */
  readonly join?: (legacyRecords: readonly LegacyRecord[]) => readonly LegacyRecord[];
  /** Columns, by their new names, whose texts lie encrypted in the new table. */
  readonly secrets?: readonly string[];
}

export interface CoreFieldMigration {
  readonly name: string;
  readonly newName?: string;
  /** "object" becomes JSON, "any" only if it is an object, "date" milliseconds, "boolean" 1 or 0. */
  readonly type?: 'object' | 'any' | 'date' | 'boolean';
  readonly delete?: boolean;
}
