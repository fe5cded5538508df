/*
 * Answers the web service calls of the database activity by joining the modules for rights, search
 * and writing. The answers written here open their database or entry for the visitor first, which
 * is where access is refused, and go on with what they got. Lists take one path: findEntries picks
 * what the visitor may see, a search narrows it, and listEntries sorts it, cuts out a page and
 * describes the entries with their contents.
 */
import type { DatabaseContent, DatabaseEntries, DatabaseEntry } from '@contract/database';
import { z } from 'zod';
import { activitiesIn, logsViews } from '../../activities';
import { escapeHtml } from '../../escape-html';
import { learners } from '../../file-access';
import { fileRecord, moduleContext } from '../../files';
import { id, text } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import type { DataRecords, OpenDatabase, StoredContent, StoredEntry } from './records';
import { describeAccess, findEntries, isManager, mayChange, openDatabase, openEntry, openOwnEntry } from './rights';
import { matchCriteria, matchText, sortEntries } from './search';
import { seedDatabases } from './seed';
import { addEntry, approveEntry, deleteEntry, updateEntry } from './write';

/**
 * sortBy is text because it holds either the id of a field or one of the codes in ORDERS, such as
 * '-4'. Pages count from 0.
 */
const LIST = {
  databaseid: id,
  groupid: id,
  sortBy: text,
  sortDirection: z.enum(['ASC', 'DESC']),
  page: id,
  perpage: id,
};
const contents = z.array(
  z.strictObject({
    fieldid: id,
    part: z.enum(['', '0', '1', 'alttext']),
    value: z.union([text, z.number(), z.array(text)]),
  }),
);

interface ListArgs {
  sortBy: string;
  sortDirection: 'ASC' | 'DESC';
  page: number;
  perpage: number;
}

export const dataFeature: KeepingFeature<DataRecords> = {
  functions: {
    mod_data_get_databases_by_courses: {
      params: { courseids: z.array(id) },
      // The settings are spread last and would win over an activity property of the same name, but
      // their type leaves out id, name and the like. manageapproved is worked out per call because
      // it depends on who asks.
      answer: ({ courseids }, call) => ({
        databases: activitiesIn(call, 'data', courseids).map(([{ course: courseid, ...activity }]) => {
          const database = openDatabase(call, activity.id);
          return { ...activity, courseid, ...database.settings, manageapproved: isManager(database) };
        }),
      }),
    },
    mod_data_get_access: {
      params: { databaseid: id, groupid: id.optional() },
      answer: ({ databaseid, groupid }, call) => describeAccess(openDatabase(call, databaseid), groupid),
    },
    mod_data_get_fields: {
      params: { databaseid: id },
      answer: ({ databaseid }, call) => ({ fields: openDatabase(call, databaseid).fields }),
    },
    mod_data_get_entries: {
      params: LIST,
      answer({ databaseid, groupid, ...list }, call) {
        const database = openDatabase(call, databaseid);
        return listEntries(database, findEntries(database, groupid), list);
      },
    },
    mod_data_search_entries: {
      params: {
        ...LIST,
        text: text.optional(),
        advanced: z.array(z.strictObject({ name: text, value: text })).optional(),
      },
      // Criteria take the place of the words, even as an empty list, which lets all entries
      // through. The filter runs before listEntries, so totalcount is the number of matches.
      answer({ databaseid, groupid, text: words = '', advanced, ...list }, call) {
        const database = openDatabase(call, databaseid);
        const matches = advanced ? matchCriteria(database, advanced) : matchText(words);
        return listEntries(database, findEntries(database, groupid).filter(matches), list);
      },
    },
    mod_data_get_entry: {
      params: { entryid: id },
      answer: ({ entryid }, call) => describeEntry(...openEntry(call, entryid)),
    },
    mod_data_add_entry: {
      params: { databaseid: id, groupid: id, contents },
      answer: ({ databaseid, ...written }, call) => addEntry(openDatabase(call, databaseid), written),
    },
    mod_data_update_entry: {
      params: { entryid: id, contents, known: id.optional() },
      answer: ({ entryid, ...written }, call) => updateEntry(...openOwnEntry(call, entryid), written),
    },
    mod_data_mark_entry_approved: {
      params: { entryid: id, approve: z.boolean() },
      answer({ entryid, approve }, call) {
        approveEntry(...openEntry(call, entryid), approve);
        return { status: true };
      },
    },
    mod_data_delete_entry: {
      params: { entryid: id, known: id.optional() },
      answer({ entryid, known }, call) {
        deleteEntry(...openOwnEntry(call, entryid), known);
        return { status: true };
      },
    },
    mod_data_log_view: logsViews('data', 'databaseid'),
  },

  files: { 'mod_data/content': learners, 'mod_data/templates': learners },

  changes: {
    data(visitor, { instance }, since) {
      // Group 0 stands for all groups open to the visitor, so nobody is told of entries they may
      // not see.
      const entries = findEntries(openDatabase(visitor, instance), 0);
      // An approval is news as well: changed at 100 and approved at 500, an entry is new since
      // 300. Without a decision the time of the change alone counts.
      const isNew = ({ timemodified, timeapproved = 0 }: StoredEntry) => Math.max(timemodified, timeapproved) > since;
      return entries.some(isNew) ? ['entries'] : [];
    },
  },

  dates: {
    data(site, { instance }) {
      const { timeavailablefrom, timeavailableto } = site.records.databases.find(
        (database) => database.instance === instance,
      )!.settings;
      return [
        { type: 'open', time: timeavailablefrom },
        { type: 'close', time: timeavailableto },
      ];
    },
  },

  seed: seedDatabases,
};

function listEntries(
  database: OpenDatabase,
  entries: readonly StoredEntry[],
  { sortBy, sortDirection, page, perpage }: ListArgs,
): DatabaseEntries {
  // Sorting has to come before the cut, or each page would be in order only within itself. Of 23
  // entries at 10 a page, page 2 is slice(20, 30) and holds 3, while totalcount stays 23.
  const sorted = sortEntries(database, entries, sortBy, sortDirection);
  const shown = sorted.slice(page * perpage, (page + 1) * perpage);
  return { entries: shown.map((entry) => describeEntry(database, entry)), totalcount: entries.length };
}

function describeEntry(database: OpenDatabase, entry: StoredEntry): DatabaseEntry {
  const { site } = database.visitor;
  const { id: entryid, instance: dataid, groupid, userid, timecreated, timemodified, approved, contents } = entry;
  const { fullname, profileimageurl: userpictureurl } = site.personOf(site.account(userid)!);
  return {
    id: entryid,
    dataid,
    groupid,
    userid,
    fullname,
    userpictureurl,
    timecreated,
    timemodified,
    approved,
    canmanageentry: mayChange(database, entry),
    contents: contents.map((content) => describeContent(database, content)),
  };
}

function describeContent({ visitor, module, fields }: OpenDatabase, content: StoredContent): DatabaseContent {
  const { id: itemid, value, ...rest } = content;
  const { type } = fields.find(({ id: fieldid }) => fieldid === content.fieldid)!;
  // A file belongs to a content through its item id, which equals the id of the content.
  const files = visitor.site.records.files
    .filter((file) => file.contextid === moduleContext(module.id) && file.area === 'content' && file.itemid === itemid)
    .map((file) => fileRecord(visitor.site, file));
  // Text areas, links and dates go out as stored. Other values are escaped first and get their
  // break tags afterwards, since the other order would escape those tags too.
  const isPlain = !['textarea', 'url', 'date'].includes(type);
  return {
    ...rest,
    content: isPlain ? escapeHtml(value).replaceAll('\n', '<br>') : value,
    ...(files.length ? { files } : {}),
  };
}
