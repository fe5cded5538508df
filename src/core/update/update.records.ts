/** How the upgrade moves one table of the previous app into a database of this one. */
export interface CoreTableMigration {
  /** Name of the old table. */
  readonly name: string;
  /** Name of the new one, if it differs. */
  readonly newName?: string;
  readonly fields?: readonly CoreFieldMigration[];
  /** The columns to keep, by their new names. Without them all are kept. */
  readonly filterFields?: readonly string[];
}

export interface CoreFieldMigration {
  readonly name: string;
  readonly newName?: string;
  /** "object" becomes JSON, "any" only if it is an object, "date" milliseconds, "boolean" 1 or 0. */
  readonly type?: 'object' | 'any' | 'date' | 'boolean';
  readonly delete?: boolean;
}
