/*
 * Decides what a visitor may see and change in a database. Opening goes in steps that each add a
 * check: openDatabase asks for the activity, openEntry also for sight of the entry, openOwnEntry
 * also for the right to change it. Sight is settled in findEntries, which weighs group, opening
 * times, approval and the entries still owed, as counted by describeAccess.
 */
import type { DatabaseAccess } from '@contract/database';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import type { OpenDatabase, StoredEntry } from './records';

/**
 * Any other group mode leaves the entries of all groups open to read.
 */
const SEPARATE = 1;

export function openDatabase(visitor: Visitor, instance: number): OpenDatabase {
  const module = openActivity(visitor, 'data', instance);
  // The spread below copies just the top level, so fields and settings are still the stored
  // objects, and changing them changes the records.
  const database = visitor.site.records.databases.find((other) => other.instance === instance)!;
  return { ...database, visitor, module };
}

/** The entry with its database, for those who may see it. */
export function openEntry(visitor: Visitor, id: number): [OpenDatabase, StoredEntry] {
  const entry = visitor.site.records.databaseEntries.find((other) => other.id === id);
  const database = entry && openDatabase(visitor, entry.instance);
  // A hidden entry gets the same refusal as a missing one. includes compares by identity, which
  // works because findEntries filters the stored objects without copying them.
  if (!database || !findEntries(database, 0).includes(entry)) {
    refuse('notfound', 'This entry is gone.');
  }
  return [database, entry];
}

/** The same for those who may change it. */
export function openOwnEntry(visitor: Visitor, id: number): [OpenDatabase, StoredEntry] {
  const [database, entry] = openEntry(visitor, id);
  if (!mayChange(database, entry)) {
    refuse('nopermission', 'This is the entry of somebody else.');
  }
  return [database, entry];
}

export function mayChange(database: OpenDatabase, { userid }: StoredEntry): boolean {
  return isManager(database) || userid === database.visitor.account.id;
}

export function isManager({ visitor, module }: OpenDatabase): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

export function describeAccess(database: OpenDatabase, groupid = 0): DatabaseAccess {
  const { requiredtoview, requiredtoadd, visitor, module } = database;
  // Infinity leaves a teacher owing nothing. A learner with 1 entry where 2 are required owes 1;
  // with 3 the difference is -1, which Math.max lifts to 0.
  const added = isManager(database) ? Infinity : ownEntries(database).length;
  const timeavailable = isAvailable(database);
  const isMember = roleIn(visitor, module.courseid) !== undefined;
  return {
    timeavailable,
    canaddentry: timeavailable && isMember && (isManager(database) || !groupid || isIn(database, groupid)),
    canmanageentries: isManager(database),
    entrieslefttoview: Math.max(0, requiredtoview - added),
    entrieslefttoadd: Math.max(0, requiredtoadd - added),
  };
}

/** What the user may see in the group, or in all groups that are open to them. */
export function findEntries(database: OpenDatabase, groupid: number): StoredEntry[] {
  const { visitor, module, instance } = database;
  const isClosed = (group: number) =>
    module.groupmode === SEPARATE && group !== 0 && !isManager(database) && !isIn(database, group);
  // Asking for a closed group by name is refused, while a request for all groups quietly drops the
  // closed ones in the filter below.
  if (isClosed(groupid)) {
    refuse('nopermission', 'These are the entries of another group.');
  }
  if (!isAvailable(database)) {
    return [];
  }
  const { entrieslefttoview } = describeAccess(database);
  const isOwn = ({ userid }: StoredEntry) => userid === visitor.account.id;
  // Asking for group 5 also brings the entries of group 0, which are for everybody. Authors see
  // their own entries before approval and while they still owe some, but not in a group closed to
  // them.
  return visitor.site.records.databaseEntries
    .filter((entry) => entry.instance === instance && !isClosed(entry.groupid))
    .filter((entry) => !groupid || !entry.groupid || entry.groupid === groupid)
    .filter((entry) => isOwn(entry) || isManager(database) || (entry.approved && !entrieslefttoview));
}

/** Teachers come in at any time. */
function isAvailable(database: OpenDatabase): boolean {
  const { timeavailablefrom, timeavailableto } = database.settings;
  const now = database.visitor.site.now();
  // The start belongs to the open time and the end does not; an end of 0 means there is none.
  return isManager(database) || (now >= timeavailablefrom && (!timeavailableto || now < timeavailableto));
}

function ownEntries({ visitor, instance }: OpenDatabase): StoredEntry[] {
  const { databaseEntries } = visitor.site.records;
  return databaseEntries.filter((entry) => entry.instance === instance && entry.userid === visitor.account.id);
}

function isIn({ visitor, module }: OpenDatabase, groupid: number): boolean {
  const group = visitor.site.records.groups.find(({ id }) => id === groupid);
  // An unknown group gives undefined here and fails the comparison, as does a group of another
  // course.
  return group?.courseid === module.courseid && group.userids.includes(visitor.account.id);
}
