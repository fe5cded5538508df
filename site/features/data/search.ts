/*
 * Puts entries in order and builds the tests that a search filters them with. matchText and
 * matchCriteria prepare their test once and return a function that is then run on each entry.
 * Sorting and the criteria read a field through valueOf, so both see a position as the text people
 * read.
 */
import type { DatabaseCriterion, DatabaseField } from '@contract/database';
import { refuse } from '../../failure';
import type { Account } from '../../records/accounts';
import type { OpenDatabase, StoredEntry } from './records';

type Compared = string | number;
type Match = (entry: StoredEntry) => boolean;
/** By the names of the form controls. */
type Criteria = ReadonlyMap<string, unknown>;

/** What the orders without a field compare. */
const ORDERS: Readonly<Record<string, (entry: StoredEntry, author: Account) => Compared>> = {
  '0': ({ timecreated }) => timecreated,
  '-1': (_, { firstname }) => firstname,
  '-2': (_, { lastname }) => lastname,
  '-3': ({ approved }) => Number(approved),
  '-4': ({ timemodified }) => timemodified,
};
const NUMBERS = ['date', 'number'];

export function sortEntries(
  { fields, visitor }: OpenDatabase,
  entries: readonly StoredEntry[],
  sortBy: string,
  direction: 'ASC' | 'DESC',
): StoredEntry[] {
  // Fields are tried first, and the codes in ORDERS apply when no field has this id.
  const field = fields.find(({ id }) => String(id) === sortBy);
  if (!field && !ORDERS[sortBy]) {
    refuse('invalidvalue', 'Entries cannot be put into this order.');
  }
  const keyOf = (entry: StoredEntry): Compared => {
    if (!field) {
      return ORDERS[sortBy](entry, visitor.site.account(entry.userid)!);
    }
    const value = valueOf(entry, field);
    // Values are stored as text, so numbers and dates are converted to sort by size; an empty one
    // counts as 0.
    return NUMBERS.includes(field.type) ? Number(value) : value;
  };
  // Keys are worked out once per entry, not in each comparison. Equal keys fall back to the id,
  // which keeps the order the same from page to page.
  const sorted = entries
    .map((entry) => ({ entry, key: keyOf(entry) }))
    .sort((one, other) => compare(one.key, other.key) || one.entry.id - other.entry.id)
    .map(({ entry }) => entry);
  return direction === 'ASC' ? sorted : sorted.reverse();
}

/** By words that stand in any field. */
export function matchText(text: string): Match {
  return ({ contents }) => contents.some(({ value }) => includes(value, text));
}

/** By what all of the criteria ask for. */
export function matchCriteria({ fields, visitor }: OpenDatabase, advanced: readonly DatabaseCriterion[]): Match {
  // Each value is JSON text, so '"Reeds"' becomes a string and '["A net"]' a list, and matchField
  // chooses its test by that type. Of two criteria with one name the last counts.
  const criteria: Criteria = new Map(advanced.map(({ name, value }) => [name, JSON.parse(value)]));
  const matches = fields.map((field) => matchField(field, criteria));
  const isBy = ({ userid }: StoredEntry) =>
    (['firstname', 'lastname'] as const).every((name) =>
      includes(visitor.site.account(userid)![name], String(criteria.get(name) ?? '')),
    );
  return (entry) => isBy(entry) && matches.every((match) => match(entry));
}

function matchField(field: DatabaseField, criteria: Criteria): Match {
  const name = `f_${field.id}`;
  if (field.type === 'date') {
    const [year, month, day] = ['y', 'm', 'd'].map((part) => Number(criteria.get(`${name}_${part}`)));
    // Date counts months from 0, so May, given as 5, is passed as 4. Comparing day strings ignores
    // the hour, with both sides in the time zone of the process.
    const wanted = new Date(year, month - 1, day).toDateString();
    const isOn = (seconds: string) => new Date(Number(seconds) * 1000).toDateString() === wanted;
    // The date counts only when the control ending in _z is set.
    return (entry) => !criteria.get(`${name}_z`) || isOn(valueOf(entry, field));
  }
  const wanted = criteria.get(name);
  if (wanted === undefined) {
    return () => true;
  }
  if (Array.isArray(wanted)) {
    const needed = criteria.get(`${name}_allreq`) ? 'every' : 'some';
    // With 'Swimming' and 'Hiding' stored, asking for 'Hiding' and 'Eating' matches under some but
    // not under every.
    return (entry) => wanted[needed]((choice: string) => valueOf(entry, field).split('\n').includes(choice));
  }
  if (field.options || field.type === 'number') {
    // Compared as a whole, so that 3 does not find 13.
    return (entry) => valueOf(entry, field) === String(wanted);
  }
  // Positions are written with a decimal point, so '52,5163' is turned into '52.5163' before the
  // search.
  const part = field.type === 'latlong' ? String(wanted).replaceAll(',', '.') : String(wanted);
  return (entry) => includes(valueOf(entry, field), part);
}

function valueOf({ contents }: StoredEntry, { id }: DatabaseField): string {
  const { value = '', north, east } = contents.find(({ fieldid }) => fieldid === id) ?? {};
  return north === undefined || east === undefined ? value : writePosition(north, east);
}

/** As people read it, and may copy it into the search. */
function writePosition(north: number, east: number): string {
  const [latitude, longitude] = [north, east].map((degrees) => `${Math.abs(degrees).toFixed(4)}°`);
  // The letter carries the sign that Math.abs removed: 52.5163 and -13.3777 read '52.5163°N
  // 13.3777°W'.
  return `${latitude}${north < 0 ? 'S' : 'N'} ${longitude}${east < 0 ? 'W' : 'E'}`;
}

function includes(text: string, part: string): boolean {
  return text.toLowerCase().includes(part.toLowerCase());
}

function compare(one: Compared, other: Compared): number {
  // The numeric option puts 'Box 2' before 'Box 10', and the fixed 'en' keeps the order
  // independent of the locale of the machine. Both keys have the same type, as keyOf uses one rule
  // for a whole sort.
  return typeof one === 'number' ? one - Number(other) : one.localeCompare(String(other), 'en', { numeric: true });
}
