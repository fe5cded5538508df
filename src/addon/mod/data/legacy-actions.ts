import type { LegacyRecord } from '@platform/legacy-stores';
import type { AddonModDataValue } from './data.records';

/** The order in which they were done. */
const ACTIONS: readonly unknown[] = ['add', 'edit', 'delete'];
/** How a form names its fields. */
const NAME = /^f_(?<id>\d+)(?:_(?<part>\w+))?$/;

/** The previous app kept each action on an entry in a row of its own. Here the row of the entry says what came of them. */
export function joinActions(records: readonly LegacyRecord[]): LegacyRecord[] {
  const entries = new Map<string, LegacyRecord>();
  for (const record of records.toSorted((a, b) => ACTIONS.indexOf(a['action']) - ACTIONS.indexOf(b['action']))) {
    const entry = `${record['dataid']} ${record['entryid']}`;
    const earlier = entries.get(entry);
    entries.set(entry, earlier ? join(earlier, record) : record);
  }
  return [...entries.values()];
}

function join(earlier: LegacyRecord, later: LegacyRecord): LegacyRecord {
  if (later['action'] === 'delete') {
    return later;
  }
  const values = [earlier, later].flatMap(({ fields }) => readLegacyValues(fields));
  const fields = new Map(values.map((value) => [`${value.fieldid} ${value.part}`, value]));
  return {
    ...later,
    ...earlier,
    action: earlier['action'] === 'add' ? 'add' : later['action'],
    fields: [...fields.values()],
  };
}

/** It kept the values as a list, or by the names that they had in the form. */
export function readLegacyValues(fields: unknown): readonly AddonModDataValue[] {
  if (Array.isArray(fields)) {
    return fields.filter((value) => value?.fieldid).map((value) => ({ ...value, part: value.part ?? '' }));
  }
  return Object.entries(Object(fields)).flatMap(([name, value]) => {
    const { id, part = '' } = NAME.exec(name)?.groups ?? {};
    return id ? ({ fieldid: Number(id), part, value } as AddonModDataValue) : [];
  });
}
