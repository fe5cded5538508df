/*
 * Adds, changes, approves and deletes the entries of a database activity. Adding and updating take
 * the same path: content for fields that are gone is refused, then each field's parts are checked,
 * and the faults go back to the form as an answer instead of an error. Only when there are none
 * does `write` turn the parts into stored contents, which also takes over uploaded files. Updating
 * and deleting first hand the version that the caller knows to `refuseUnseen`, so that check comes
 * before any change to the entry.
 */
import type { DatabaseField, DatabaseFieldNotification, DatabaseValue } from '@contract/database';
import type { SiteAnswer } from '@contract/functions';
import { refuse } from '../../failure';
import { moduleContext, userContext } from '../../files';
import { liesIn, saveDraft } from '../../uploads';
import { nextVersion, refuseUnseen } from '../../versions';
import type { OpenDatabase, StoredContent, StoredEntry } from './records';
import { describeAccess, isManager } from './rights';

/** The values of a field by the parts of its form. */
type Parts = Readonly<Partial<Record<DatabaseValue['part'], DatabaseValue['value']>>>;

/**
 * The value of these types is the number of an upload draft, not text, so they have branches of
 * their own in `makeContent` and `isEmpty`.
 */
const FILES = ['file', 'picture'];
/**
 * Takes a point or a comma before the decimals: "-3,5" fits, but ".5", "+3" and "1e3" do not.
 */
const NUMBER = /^-?\d+([.,]\d+)?$/;

export function addEntry(
  database: OpenDatabase,
  { groupid, contents }: { groupid: number; contents: DatabaseValue[] },
): SiteAnswer<'mod_data_add_entry'> {
  const { visitor, instance, settings } = database;
  const { timeavailable, canaddentry } = describeAccess(database, groupid);
  if (!canaddentry) {
    refuse(timeavailable ? 'nopermission' : 'notopen', 'You cannot add entries here now.');
  }
  refuseLost(database, contents);
  // All fields are checked here, not just those in the form, so a required field that was left out
  // is found too.
  const fieldnotifications = findFaults(database, database.fields, contents);
  if (fieldnotifications.length) {
    return { fieldnotifications };
  }
  const { site, account } = visitor;
  const { databaseEntries } = site.records;
  // The 0 gives the first entry of an empty list the id 1; after the ids 4 and 9 comes 10.
  const id = Math.max(0, ...databaseEntries.map((other) => other.id)) + 1;
  const now = site.now();
  const approved = !settings.approval || isManager(database);
  const times = { timecreated: now, timemodified: now };
  // The entry needs its id before its contents are made, because their ids are worked out from it.
  const entry = { id, instance, groupid, userid: account.id, ...times, approved, contents: [] };
  databaseEntries.push({ ...entry, contents: write(database, entry, contents) });
  return { newentryid: id };
}

/** Fields that are not named stay as they are. */
export function updateEntry(
  database: OpenDatabase,
  entry: StoredEntry,
  { contents, known }: { contents: DatabaseValue[]; known?: number },
): SiteAnswer<'mod_data_update_entry'> {
  const { visitor, fields } = database;
  refuseLost(database, contents);
  refuseUnseen(visitor, entry.timemodified, known);
  // A required field that the form does not name is no fault here, since its stored content stays.
  const named = fields.filter(({ id }) => contents.some(({ fieldid }) => fieldid === id));
  const fieldnotifications = findFaults(database, named, contents);
  if (fieldnotifications.length) {
    return { fieldnotifications };
  }
  entry.contents = write(database, entry, contents);
  // The new version goes back to the caller, who needs it as `known` for the next change.
  entry.timemodified = nextVersion(visitor, entry.timemodified);
  return { updated: true, timemodified: entry.timemodified };
}

export function approveEntry(database: OpenDatabase, entry: StoredEntry, approve: boolean): void {
  if (!isManager(database)) {
    refuse('nopermission', 'Only teachers approve entries.');
  }
  entry.approved = approve;
  // What its author wrote stays the same.
  entry.timeapproved = database.visitor.site.now();
}

export function deleteEntry({ visitor }: OpenDatabase, entry: StoredEntry, known?: number): void {
  refuseUnseen(visitor, entry.timemodified, known);
  const { records } = visitor.site;
  // Compares by identity, so `entry` has to be the object from the records; a copy would delete
  // nothing.
  records.databaseEntries = records.databaseEntries.filter((other) => other !== entry);
}

/** What was written for a field that is gone would have no place. */
function refuseLost({ fields }: OpenDatabase, contents: readonly DatabaseValue[]): void {
  // An empty value for a missing field loses nothing and passes.
  if (contents.some(({ fieldid, value }) => String(value) && !fields.some(({ id }) => id === fieldid))) {
    refuse('invalidvalue', 'This form has changed meanwhile. Please look at your entry again.');
  }
}

function write(database: OpenDatabase, entry: StoredEntry, contents: readonly DatabaseValue[]): StoredContent[] {
  // Entry 7 and field 12 give the content id 7012. It has to come out the same at each update,
  // because the files of the field are kept under it. Field ids must stay below 1000, or two
  // contents could share an id.
  const written = database.fields
    .filter(({ id }) => contents.some(({ fieldid }) => fieldid === id))
    .map((field) => makeContent(database, field, entry.id * 1000 + field.id, partsOf(field, contents)));
  const others = entry.contents.filter(({ fieldid }) => !written.some((content) => content.fieldid === fieldid));
  // A field that was emptied loses its content altogether. Positions have an empty value and stay
  // because of `north`, which may well be 0.
  return [...others, ...written].filter(({ value, north }) => value || north !== undefined);
}

function makeContent(
  { visitor: { site, account }, module }: OpenDatabase,
  { id: fieldid, type, maxSizeBytes: bytes = 0 }: DatabaseField,
  id: number,
  parts: Parts,
): StoredContent {
  const value = parts[''] ?? '';
  if (type === 'latlong') {
    // An empty part has to become undefined, as `Number('')` would be 0 and put the entry on the
    // equator.
    const [north, east] = [parts['0'], parts['1']].map((degrees) => (degrees ? toNumber(degrees) : undefined));
    return { id, fieldid, value: '', ...(north === undefined ? {} : { north, east }) };
  }
  if (FILES.includes(type)) {
    const place = { contextid: moduleContext(module.id), component: 'mod_data', area: 'content', itemid: id };
    // Without this part the form has left the file alone, perhaps to change only the alternative
    // text, and the stored file stays.
    if ('' in parts) {
      saveDraft(site, account, Number(value), place, { files: 1, bytes });
    }
    // Looked up after the draft was saved, so that the name is that of the file now in place.
    // Without a file it is empty, and `write` drops the content.
    const filename = site.records.files.find((file) => liesIn(file, place))?.filename ?? '';
    return { id, fieldid, value: filename, ...(type === 'picture' && { alttext: String(parts.alttext ?? '') }) };
  }
  return { id, fieldid, value: Array.isArray(value) ? value.join('\n') : String(value) };
}

function findFaults(
  database: OpenDatabase,
  fields: readonly DatabaseField[],
  contents: readonly DatabaseValue[],
): DatabaseFieldNotification[] {
  return fields.flatMap((field) => {
    const notification = findFault(database, field, partsOf(field, contents));
    return notification ? [{ fieldname: field.name, notification }] : [];
  });
}

/**
 * Gives the first fault found, or an empty text when there is none.
 */
function findFault(database: OpenDatabase, { type, required, options }: DatabaseField, parts: Parts): string {
  const value = parts[''] ?? '';
  const [north, east] = [parts['0'] ?? '', parts['1'] ?? ''].map(String);
  if (required && isEmpty(database, type, parts)) {
    return 'Please fill this in.';
  }
  // One filled half is enough to ask for both: "47" with an empty east is a fault, while two empty
  // halves pass if the field is not required.
  if (type === 'latlong' && (north || east)) {
    const isPosition = isWithin(north, 90) && isWithin(east, 180);
    return isPosition ? '' : 'A position needs both numbers: up to 90 to the north, up to 180 to the east.';
  }
  if (type === 'number' && value && !NUMBER.test(String(value))) {
    return 'This is no number.';
  }
  if (type === 'url' && value && !/^https?:\/\/./.test(String(value))) {
    return 'An address begins with https://';
  }
  // One choice or several are checked alike, and a single one that is not among the options spoils
  // the field. Fields without options pass.
  const isOffered = [value].flat().every((choice) => !choice || !options || options.includes(String(choice)));
  return isOffered ? '' : 'This is not offered any more.';
}

function isEmpty({ visitor: { site, account } }: OpenDatabase, type: string, parts: Parts): boolean {
  if (FILES.includes(type)) {
    if (parts.alttext !== undefined && parts[''] === undefined) {
      // The picture stays as it is.
      return false;
    }
    const draft = { contextid: userContext(account.id), area: 'draft', itemid: Number(parts['']) };
    return !site.records.files.some((file) => liesIn(file, draft));
  }
  // Also true without any parts, which is how a field that the form left out counts as empty.
  return Object.values(parts).every((value) => !String(value).trim());
}

function isWithin(degrees: string, limit: number): boolean {
  // The pattern comes first, because an empty text would turn into 0 and pass. The limit itself is
  // allowed: "-90" fits 90, "90,5" does not.
  return NUMBER.test(degrees) && Math.abs(toNumber(degrees)) <= limit;
}

function toNumber(value: DatabaseValue['value']): number {
  return Number(String(value).replace(',', '.'));
}

function partsOf({ id }: DatabaseField, contents: readonly DatabaseValue[]): Parts {
  // Should a part come twice, the later one wins.
  return Object.fromEntries(contents.filter(({ fieldid }) => fieldid === id).map(({ part, value }) => [part, value]));
}
