/*
 * Answers the glossary calls of the web service and ties the glossary to the site's changes,
 * files, pages and seed. Most lists take one path: `listEntries` opens the glossary, gets the
 * readable entries by the alphabet, lets the call sort or filter them, describes them and cuts out
 * the part asked for. Lists by category build their rows themselves, because an entry can occur in
 * several. Adding an entry checks everything before it stores anything.
 */
import type { GlossaryCategoryEntry, GlossaryEntry, GlossaryEntryOptions } from '@contract/glossary';
import { html, raw } from 'hono/html';
import { z } from 'zod';
import { listsActivities, logsViews } from '../../activities';
import { recordView, roleIn } from '../../course-access';
import { outcome, refuse } from '../../failure';
import type { MayRead } from '../../file-access';
import { moduleContext } from '../../files';
import { type UserCall, id, text, title } from '../../functions/define';
import { saveDraft } from '../../uploads';
import type { KeepingFeature } from '../feature';
import { authorOf, compare, describeEntry, entriesOf, mayAdd, openEntry, openGlossary } from './entries';
import { addGlossaryPages } from './pages';
import type { GlossaryRecords, OpenGlossary, StoredEntry } from './records';
import { seedGlossaries } from './seed';

/** Forms know of no limit but that of the site. */
const ATTACHMENTS = { files: Infinity, bytes: 0 };
/**
 * `from` is an offset that starts at 0, not the id of an entry.
 */
const PART = { glossaryid: id, from: id, limit: z.int().positive() };
const direction = z.enum(['ASC', 'DESC']);
/**
 * The only letter that is accepted; the calls that take it do not filter by letter.
 */
const ALL = z.literal('ALL');

export const glossaryFeature: KeepingFeature<GlossaryRecords> = {
  functions: {
    mod_glossary_get_glossaries_by_courses: listsActivities('glossary', 'glossaries', (activity, call) => {
      const glossary = openGlossary(call, activity.id);
      const { displayformat, browsemodes, usedynalink } = glossary;
      return {
        cmid: activity.coursemodule,
        displayformat,
        browsemodes,
        usedynalink,
        canaddentry: mayAdd(glossary),
      };
    }),

    mod_glossary_get_entries_by_letter: {
      params: { ...PART, letter: ALL },
      answer: (args, call) => listEntries(call, args, (entries) => entries),
    },

    mod_glossary_get_entries_by_category: {
      params: { ...PART, categoryid: id },
      answer(args, call) {
        const glossary = openGlossary(call, args.glossaryid);
        return takePart(listByCategory(glossary, args.categoryid), args);
      },
    },

    mod_glossary_get_entries_by_date: {
      params: { ...PART, order: z.enum(['CREATION', 'UPDATE']), direction },
      answer(args, call) {
        const time = args.order === 'CREATION' ? 'timecreated' : 'timemodified';
        const sign = args.direction === 'ASC' ? 1 : -1;
        // The array is the call's own copy, so it may be sorted in place. Sorting is stable:
        // entries of the same second stay in alphabetical order, whichever the direction.
        return listEntries(call, args, (entries) => entries.sort((one, other) => sign * (one[time] - other[time])));
      },
    },

    mod_glossary_get_entries_by_author: {
      params: { ...PART, letter: ALL, field: z.literal('LASTNAME'), direction },
      answer(args, call) {
        const sign = args.direction === 'ASC' ? 1 : -1;
        const nameOf = (entry: StoredEntry) => {
          const { lastname, firstname } = authorOf(call.site, entry);
          // The last name leads, and the first name decides between people who share it. Several
          // entries of one author stay in alphabetical order.
          return `${lastname} ${firstname}`;
        };
        return listEntries(call, args, (entries) =>
          entries.sort((one, other) => sign * compare(nameOf(one), nameOf(other))),
        );
      },
    },

    mod_glossary_search_entries: {
      params: { ...PART, text: text.trim().min(1) },
      answer(args, call) {
        // Blank text is refused by the parameters, since an empty string would be found in every
        // entry.
        const wanted = args.text.toLowerCase();
        // Tags give way to a space, so a search for "strong" does not hit markup, and the words of
        // two neighbouring paragraphs do not grow together.
        const holds = ({ concept, aliases, definition }: StoredEntry) =>
          [concept, aliases, definition.replace(/<[^<>]*>/g, ' ')].some((words) =>
            words.toLowerCase().includes(wanted),
          );
        return listEntries(call, args, (entries) => entries.filter(holds));
      },
    },

    mod_glossary_get_entry: {
      params: { entryid: id },
      answer: ({ entryid }, call) => describeEntry(...openEntry(call, entryid)),
    },

    mod_glossary_get_categories: {
      params: { glossaryid: id },
      answer: ({ glossaryid }, call) => ({
        categories: categoriesOf(openGlossary(call, glossaryid)).map((category) => ({
          id: category.id,
          name: category.name,
        })),
      }),
    },

    mod_glossary_add_entry: {
      params: {
        glossaryid: id,
        concept: title.min(1),
        definition: text.min(1),
        options: z.strictObject({
          categories: z.array(id),
          aliases: text,
          usedynalink: z.boolean(),
          casesensitive: z.boolean(),
          fullmatch: z.boolean(),
        }),
        attachmentsid: id.optional(),
      },
      answer: ({ glossaryid, attachmentsid, ...written }, call) => ({
        entryid: addEntry(openGlossary(call, glossaryid), written, attachmentsid),
      }),
    },

    mod_glossary_log_view: logsViews('glossary', 'glossaryid'),

    mod_glossary_log_entry_view: {
      params: { entryid: id },
      answer(args, call) {
        // Opening the entry first means that a view is recorded only for somebody who may read it.
        const [{ module }] = openEntry(call, args.entryid);
        recordView(call, module, 'mod_glossary_log_entry_view', args);
        return { status: true };
      },
    },
  },

  changes: {
    /** Who writes has what is written. */
    glossary(visitor, { instance }, since) {
      // `since` itself is excluded, so an entry from that very second is not reported.
      const isNews = ({ timemodified, userid }: StoredEntry) => timemodified > since && userid !== visitor.account.id;
      // Only readable entries count. A learner's entry that waits for approval is news to
      // teachers, but not to other learners.
      return entriesOf(openGlossary(visitor, instance)).some(isNews) ? ['entries'] : [];
    },
  },

  files: { 'mod_glossary/attachment': readers, 'mod_glossary/entry': readers },

  addPages: addGlossaryPages,

  pages: {
    glossary: (visitor, { instance }) =>
      html`${entriesOf(openGlossary(visitor, instance)).map(
        ({ concept, definition }) =>
          html`<h2>${concept}</h2>
            ${raw(definition)}`,
      )}`,
  },

  seed: seedGlossaries,
};

interface Part {
  readonly glossaryid: number;
  readonly from: number;
  readonly limit: number;
}

/** `arrange` gets the entries by the alphabet. */
function listEntries(call: UserCall, part: Part, arrange: (entries: StoredEntry[]) => StoredEntry[]) {
  const glossary = openGlossary(call, part.glossaryid);
  // Arranging comes before the cut, so a part is taken from the whole sorted or filtered list.
  const entries = arrange(entriesOf(glossary)).map((entry) => describeEntry(glossary, entry));
  return takePart(entries, part);
}

function takePart<Entry extends GlossaryEntry>(entries: readonly Entry[], { from, limit }: Part) {
  // `total` counts the list before the cut. With 25 entries, `from` 20 and `limit` 10, five come
  // back and `total` is 25. An offset beyond the end gives no entries but the same total.
  return { entries: entries.slice(from, from + limit), total: entries.length };
}

/** An entry stands in each of its categories. Those without one come last. */
function listByCategory(glossary: OpenGlossary, categoryid: number): GlossaryCategoryEntry[] {
  const entries = entriesOf(glossary);
  // 0 stands for all categories. An id that is not in this glossary leaves an empty list.
  const categories = categoriesOf(glossary).filter((category) => !categoryid || category.id === categoryid);
  const listed = categories.flatMap((category) =>
    entries
      .filter((entry) => entry.categories.includes(category.id))
      .map((entry) => ({ ...describeEntry(glossary, entry), categoryid: category.id, categoryname: category.name })),
  );
  // Only the full list shows entries without a category. With one entry in two categories, a
  // second in one and a third in none, it has 2 + 1 + 1 = 4 rows, and `total` counts these rows,
  // not the three entries.
  const others = categoryid ? [] : entries.filter((entry) => !entry.categories.length);
  const none = { categoryid: 0, categoryname: 'Not in a category' };
  return [...listed, ...others.map((entry) => ({ ...describeEntry(glossary, entry), ...none }))];
}

function categoriesOf({ visitor, instance }: OpenGlossary) {
  return visitor.site.records.glossaryCategories
    .filter((category) => category.instance === instance)
    .sort((one, other) => compare(one.name, other.name));
}

/** Gives its id. A refused file leaves no entry. */
function addEntry(
  glossary: OpenGlossary,
  written: Pick<StoredEntry, 'concept' | 'definition'> & { options: GlossaryEntryOptions },
  draftid?: number,
): number {
  const { visitor, module, instance, needsApproval } = glossary;
  const { site, account } = visitor;
  const { glossaryEntries } = site.records;
  const { options, ...words } = written;
  if (!mayAdd(glossary)) {
    refuse('nopermission', 'Only teachers write in this glossary.');
  }
  // `compare` gives 0 for concepts that differ only in case or accents, so "Newt" is refused where
  // "newt" exists. Entries that wait for approval count too, even if the writer cannot see them.
  if (glossaryEntries.some((other) => other.instance === instance && !compare(other.concept, words.concept))) {
    refuse('exists', `“${words.concept}” is in this glossary already.`);
  }
  const known = categoriesOf(glossary).map((category) => category.id);
  // Categories of another glossary are refused as well. An empty list passes, and the entry then
  // stands among those without a category.
  if (!options.categories.every((category) => known.includes(category))) {
    refuse('invalidvalue', 'One of these categories is gone.');
  }
  // The files are stored under this id, so it must be known before the entry is pushed.
  const entryid = Math.max(0, ...glossaryEntries.map((other) => other.id)) + 1;
  if (draftid) {
    const place = { contextid: moduleContext(module.id), component: 'mod_glossary', area: 'attachment' };
    saveDraft(site, account, draftid, { ...place, itemid: entryid }, ATTACHMENTS);
  }
  const now = site.now();
  // Approval is asked of learners only: what a teacher writes is approved at once, even where
  // `needsApproval` is set.
  const approved = needsApproval && roleIn(visitor, module.courseid) !== 'teacher' ? 0 : 1;
  const place = { id: entryid, instance, userid: account.id };
  // The options are stored flat beside the words, which is why `entry.categories` and
  // `entry.aliases` can be read directly. Both times start out equal.
  glossaryEntries.push({ ...place, ...words, ...options, timecreated: now, timemodified: now, approved });
  return entryid;
}

/** Those who may read the entry to which the file belongs. */
function readers(...[account, { itemid }, site]: Parameters<MayRead>): boolean {
  // A refusal shows by its `kind`; the pair that `openEntry` gives has no such key. Without an
  // account or an item id the answer is no before anything is looked up.
  return Boolean(account && itemid && !('kind' in outcome(() => openEntry({ site, account }, itemid))));
}
