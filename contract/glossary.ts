/*
 * Describes glossaries, their entries and the calls that list, search, add and log them. The list
 * and search calls share one shape of request, a glossary with a start and a limit, and one shape
 * of answer, a slice of entries with a total. What differs is the filter or sort order that each
 * adds.
 */
import type { Activity, Done, PlainText, SiteFile, UnixSeconds, ZeroOne } from './common';

export interface Glossary extends Activity {
  /** The same as `coursemodule`. */
  cmid: number;
  displayformat: string;
  /**
   * The modes match the four calls that list entries by letter, category, date and author; "cat"
   * goes with the category one.
   */
  browsemodes: ('letter' | 'cat' | 'date' | 'author')[];
  usedynalink: boolean;
  canaddentry: boolean;
}

export interface GlossaryEntry {
  id: number;
  glossaryid: number;
  userid: number;
  userfullname: PlainText;
  userpictureurl: string;
  concept: PlainText;
  definition: string;
  attachment: boolean;
  attachments: SiteFile[];
  timecreated: UnixSeconds;
  timemodified: UnixSeconds;
  approved: ZeroOne;
}

/**
 * The category stands on the entry itself, so a flat list can be put under category headings
 * without a second lookup.
 */
export interface GlossaryCategoryEntry extends GlossaryEntry {
  categoryid: number;
  categoryname: PlainText;
}

export interface GlossaryCategory {
  id: number;
  name: PlainText;
}

export interface GlossaryEntryOptions {
  /** Ids. */
  categories: number[];
  /**
   * One string, unlike `categories`, which is a list.
   */
  aliases: string;
  usedynalink: boolean;
  casesensitive: boolean;
  fullmatch: boolean;
}

/**
 * Intersected into the arguments, so its fields lie beside the filter and not in an object of
 * their own: `{ glossaryid, from, limit, text }` for a search.
 */
interface Part {
  glossaryid: number;
  from: number;
  limit: number;
}
type Direction = 'ASC' | 'DESC';

/**
 * The default suits plain entries; only the category list passes another type.
 */
interface Entries<Entry = GlossaryEntry> {
  entries: Entry[];
  total: number;
}

export interface GlossaryFunctions {
  mod_glossary_get_glossaries_by_courses: { args: { courseids: number[] }; answer: { glossaries: Glossary[] } };
  /**
   * The type admits no letter but "ALL", so narrowing to one letter would need a change here
   * first.
   */
  mod_glossary_get_entries_by_letter: { args: Part & { letter: 'ALL' }; answer: Entries };
  /** `categoryid` 0: all. */
  mod_glossary_get_entries_by_category: {
    args: Part & { categoryid: number };
    answer: Entries<GlossaryCategoryEntry>;
  };
  mod_glossary_get_entries_by_date: {
    args: Part & { order: 'CREATION' | 'UPDATE'; direction: Direction };
    answer: Entries;
  };
  mod_glossary_get_entries_by_author: {
    args: Part & { letter: 'ALL'; field: 'LASTNAME'; direction: Direction };
    answer: Entries;
  };
  mod_glossary_search_entries: { args: Part & { text: string }; answer: Entries };
  /**
   * The entry comes bare, not wrapped in a field as the lists are.
   */
  mod_glossary_get_entry: { args: { entryid: number }; answer: GlossaryEntry };
  mod_glossary_get_categories: {
    args: { glossaryid: number };
    answer: { categories: GlossaryCategory[] };
  };
  mod_glossary_add_entry: {
    args: {
      glossaryid: number;
      concept: string;
      definition: string;
      /**
       * All the options are required, and the draft area goes beside them, not inside as in the
       * forum calls.
       */
      options: GlossaryEntryOptions;
      /** Draft area. */
      attachmentsid?: number;
    };
    answer: { entryid: number };
  };
  mod_glossary_log_view: { args: { glossaryid: number }; answer: Done };
  mod_glossary_log_entry_view: { args: { entryid: number }; answer: Done };
}
