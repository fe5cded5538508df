import type { Glossary, GlossaryCategoryEntry, GlossaryEntry } from '@contract/glossary';
import type { CoreDates } from '@core/services/dates';
import type { AddonModGlossaryEntries } from './glossary.records';
import { AddonModGlossaryProvider } from './glossary.service';

/** A way to look through a glossary. */
export interface AddonModGlossaryBrowseMode {
  readonly key: string;
  /** Translation key. */
  readonly langkey: string;
  /** Gives a page of the site's list for this mode. */
  readonly read: (
    glossaries: AddonModGlossaryProvider,
    ...page: [glossaryId: number, from: number, siteId: string]
  ) => Promise<AddonModGlossaryEntries>;
  /** What stands above the entries that have it in common. */
  readonly getDivider?: (entry: GlossaryEntry, dates: CoreDates) => string;
}

const readByLetter: AddonModGlossaryBrowseMode['read'] = (glossaries, id, ...page) =>
  glossaries.getEntriesByLetter(id, 'ALL', ...page);

/** All entries stand there until the user has searched. */
const SEARCH: AddonModGlossaryBrowseMode = {
  key: 'search',
  langkey: 'addon.mod_glossary.bysearch',
  read: readByLetter,
};

const MODES: Readonly<Record<Glossary['browsemodes'][number], readonly AddonModGlossaryBrowseMode[]>> = {
  letter: [
    {
      key: 'letter_all',
      langkey: 'addon.mod_glossary.byalphabet',
      read: readByLetter,
      getDivider: ({ concept }) => findLetter(concept),
    },
  ],
  cat: [
    {
      key: 'cat_all',
      langkey: 'addon.mod_glossary.bycategory',
      read: (glossaries, id, ...page) =>
        glossaries.getEntriesByCategory(id, AddonModGlossaryProvider.SHOW_ALL_CATERGORIES, ...page),
      getDivider: (entry) => (entry as GlossaryCategoryEntry).categoryname,
    },
  ],
  date: [
    {
      key: 'newest_first',
      langkey: 'addon.mod_glossary.bynewestfirst',
      read: (glossaries, id, ...page) => glossaries.getEntriesByDate(id, 'CREATION', 'DESC', ...page),
      getDivider: ({ timecreated }, dates) => writeMonth(timecreated, dates),
    },
    {
      key: 'recently_updated',
      langkey: 'addon.mod_glossary.byrecentlyupdated',
      read: (glossaries, id, ...page) => glossaries.getEntriesByDate(id, 'UPDATE', 'DESC', ...page),
      getDivider: ({ timemodified }, dates) => writeMonth(timemodified, dates),
    },
  ],
  author: [
    {
      key: 'author_all',
      langkey: 'addon.mod_glossary.byauthor',
      read: (glossaries, id, ...page) => glossaries.getEntriesByAuthor(id, 'ALL', 'LASTNAME', 'ASC', ...page),
      getDivider: ({ userfullname }) => userfullname,
    },
  ],
};

/** Those that the glossary allows. Searching comes first, and always works. */
export function listBrowseModes(browsemodes: Glossary['browsemodes']): readonly AddonModGlossaryBrowseMode[] {
  // Sites may know more.
  return [SEARCH, ...browsemodes.flatMap((name) => MODES[name] ?? [])];
}

function writeMonth(seconds: number, dates: CoreDates): string {
  return dates.date(seconds * 1000).format('MMMM YYYY');
}

/** Accents stand beside their letter, as in the site's list. */
function findLetter(concept: string): string {
  const [letter = ''] = concept.trim().normalize('NFD');
  return letter.toLocaleUpperCase();
}
