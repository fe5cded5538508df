import type { DatabaseEntry, DatabaseField } from '@contract/database';
import { escapeHtml } from '@core/services/escape-html';
import { parseHtml } from '@core/services/parse-html';
import { listFiles } from '@core/sync/unsent-files.service';
import type { AddonModDataContent, AddonModDataValue } from '../data.records';

type Value = Omit<AddonModDataValue, 'fieldid'>;
type Content = Omit<AddonModDataContent, 'fieldid'>;

interface Translation {
  /** What the controls of the form begin with. A new entry has no content. */
  read(content?: AddonModDataContent): readonly Value[];
  /** What an entry shows of them, as the site would answer it. The main control comes first. */
  show(values: readonly Value[]): Content;
}

const BREAK = '<br>';

const TEXT: Translation = {
  read: (content) => [{ part: '', value: toPlain(content?.content ?? '') }],
  show: ([{ value }]) => ({ content: escapeHtml(String(value)) }),
};
/** Values that the site keeps as they are. */
const RAW: Translation = {
  read: (content) => [{ part: '', value: content?.content ?? '' }],
  show: ([{ value }]) => ({ content: String(value) }),
};
const CHOICES: Translation = {
  read: (content) => [{ part: '', value: content?.content ? content.content.split(BREAK).map(toPlain) : [] }],
  show: ([{ value }]) => ({ content: [value].flat().map(String).map(escapeHtml).join(BREAK) }),
};
/** A new entry begins with today. */
const DATE: Translation = {
  read: (content) => [{ part: '', value: content ? Number(content.content) || '' : Math.floor(Date.now() / 1000) }],
  show: RAW.show,
};
const POSITION: Translation = {
  read: (content) => [
    { part: '0', value: String(content?.north ?? '') },
    { part: '1', value: String(content?.east ?? '') },
  ],
  show(values) {
    const [north, east] = values.map(({ value }) => (value ? Number(String(value).replace(',', '.')) : Number.NaN));
    return { content: '', ...(Number.isFinite(north + east) && { north, east }) };
  },
};
const FILE: Translation = {
  read: (content) => [{ part: '', files: content?.files ?? [] }],
  show: ([{ files }]) => ({ content: '', files: listFiles(files) }),
};
const PICTURE: Translation = {
  read: (content) => [...FILE.read(content), { part: 'alttext', value: content?.alttext ?? '' }],
  show: ([picture, text]) => ({ ...FILE.show([picture]), alttext: String(text?.value ?? '') }),
};

const TYPES = new Map<string, Translation>([
  ['checkbox', CHOICES],
  ['date', DATE],
  ['file', FILE],
  ['latlong', POSITION],
  ['menu', TEXT],
  ['multimenu', CHOICES],
  ['number', TEXT],
  ['picture', PICTURE],
  ['radiobutton', TEXT],
  ['text', TEXT],
  ['textarea', RAW],
  ['url', RAW],
]);

/**
 * What the form for an entry, or for a new one, holds of the field. Nothing of a type that the app does not know: the site
 * keeps what is not sent.
 */
export function readValues({ id: fieldid, type }: DatabaseField, entry?: DatabaseEntry): AddonModDataValue[] {
  const content = entry && (entry.contents.find((own) => own.fieldid === fieldid) ?? { fieldid, content: '' });
  return (TYPES.get(type)?.read(content) ?? []).map((value) => ({ fieldid, ...value }));
}

/** Those of the values that the entry on the site does not have so. The options of the others may be gone by now. */
export function findChanges(
  fields: readonly DatabaseField[],
  values: readonly AddonModDataValue[],
  entry: DatabaseEntry,
): readonly AddonModDataValue[] {
  const there = new Set(fields.flatMap((field) => readValues(field, entry)).map((value) => JSON.stringify(value)));
  return values.filter((value) => !there.has(JSON.stringify(value)));
}

/** What an entry shows of the field while the site does not have it. Nothing where the form had no such field. */
export function showValues(
  { id: fieldid, type }: DatabaseField,
  values: readonly AddonModDataValue[],
): AddonModDataContent | undefined {
  const own = values.filter((value) => value.fieldid === fieldid);
  return own.length ? { fieldid, ...(TYPES.get(type) ?? TEXT).show(own) } : undefined;
}

/** As people write it on maps; empty where there is none. */
export function writePosition({ north, east }: Pick<AddonModDataContent, 'north' | 'east'>): string {
  if (north === undefined || east === undefined) {
    return '';
  }
  const [latitude, longitude] = [north, east].map((degrees) => `${Math.abs(degrees).toFixed(4)}°`);
  return `${latitude}${north < 0 ? 'S' : 'N'} ${longitude}${east < 0 ? 'W' : 'E'}`;
}

function toPlain(html: string): string {
  return parseHtml(html).textContent ?? '';
}
