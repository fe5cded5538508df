/*
 * Turns one old record into a row: declared fields are converted and renamed first, then names are
 * filtered, and what is left is reduced to column values. What `complete` makes of the untouched
 * old record is merged last, unconverted, and wins.
 */
import type { CoreColumnValue, CoreRecord } from '@core/services/database';
import type { LegacyRecord } from '@platform/legacy-stores';
import type { CoreFieldMigration, CoreTableMigration } from './update.records';

/** What the new table gets for a record of the previous app. */
export function convertRecord(
  legacyRecord: LegacyRecord,
  { fields = [], filterFields = [], complete }: CoreTableMigration,
): CoreRecord {
  const record: Record<string, unknown> = { ...legacyRecord };
  for (const { name, newName = name, type, delete: isDropped } of fields) {
    const value = convert(record[name], type);
    // Has to go before the new value is set, since both names are the same without `newName`.
    delete record[name];
    if (!isDropped && value !== undefined) {
      record[newName] = value;
    }
  }
  // Names count as they are after renaming; an empty `filterFields` keeps all without `$` in
  // front.
  const kept = Object.entries(record).filter(
    ([name]) => !name.startsWith('$') && (!filterFields.length || filterFields.includes(name)),
  );
  return {
    ...Object.fromEntries(kept.map(([name, value]) => [name, toColumnValue(value)])),
    ...complete?.(legacyRecord),
  };
}

function convert(value: unknown, type: CoreFieldMigration['type']): unknown {
  if (type === 'boolean') {
    // Precedes the check for null, so a missing flag is stored as 0.
    return Number(Boolean(value));
  }
  if (value === undefined || value === null) {
    return value;
  }
  if (type === 'date') {
    const time = new Date(value as Date | number | string).getTime();
    return Number.isNaN(time) ? null : time;
  }
  return type === 'object' ? JSON.stringify(value) : value;
}

/** The old stores held whatever a record can hold. */
function toColumnValue(value: unknown): CoreColumnValue {
  if (typeof value === 'boolean') {
    return Number(value);
  }
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : ((value ?? null) as CoreColumnValue);
}
