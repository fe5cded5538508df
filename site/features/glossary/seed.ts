/*
 * Turns the plans in GLOSSARIES into stored glossaries, categories and entries, and adds their
 * activities and files to the school on the way. The categories of a glossary are recorded before
 * its words, because addWord looks up their ids. Words are added in order, because one may link to
 * an earlier one. Ids run on across all glossaries, as they come from the length of the shared
 * lists.
 */
import { moduleContext } from '../../files';
import type { Module } from '../../records/courses';
import type { School } from '../../seed/courses';
import { drawCover } from '../../seed/pictures';
import type { GlossaryRecords, StoredGlossary } from './records';
import { GLOSSARIES, type Word } from './words';

const DAY = 24 * 60 * 60;
const SETTINGS: Omit<StoredGlossary, 'instance' | 'displayformat'> = {
  browsemodes: ['letter'],
  usedynalink: false,
  isClosed: false,
  needsApproval: false,
};

export function seedGlossaries(school: School): GlossaryRecords {
  const records: GlossaryRecords = { glossaries: [], glossaryCategories: [], glossaryEntries: [] };
  for (const { section, name, about, words, ...settings } of GLOSSARIES) {
    const module = school.addLesson(school.findSection(section), { type: 'glossary', name, about });
    const { instance } = module;
    // Later spreads win: the defaults, then what the plan sets, then the instance.
    records.glossaries.push({ ...SETTINGS, ...settings, instance });
    // The Set keeps each name once, in order of first use: the pond gets Plants 1, Animals 2,
    // Water 3 and Tools 4.
    for (const category of new Set(words.flatMap(({ categories = [] }) => categories))) {
      records.glossaryCategories.push({ id: records.glossaryCategories.length + 1, instance, name: category });
    }
    words.forEach((word) => addWord(school, records, module, word));
  }
  return records;
}

function addWord(school: School, records: GlossaryRecords, { id: moduleid, instance }: Module, word: Word): void {
  const { concept, by, daysAgo, text, categories = [], aliases = '', changed = daysAgo, picture, files = {} } = word;
  const id = records.glossaryEntries.length + 1;
  const context = moduleContext(moduleid);
  const address =
    picture &&
    school.files.add(
      context,
      'mod_glossary',
      'entry',
      'drawing.svg',
      'image/svg+xml',
      drawCover(picture, '#d9e2ec'),
      id,
    );
  for (const [filename, content] of Object.entries(files)) {
    school.files.add(context, 'mod_glossary', 'attachment', filename, 'text/plain', content, id);
  }
  // Sees only entries already pushed, of earlier glossaries too. An unknown name throws at
  // entry.id and stops the seeding.
  const findEntry = (name: string) => {
    const entry = records.glossaryEntries.find((other) => other.concept === name)!;
    return `${school.files.address}/mod/glossary/showentry.php?eid=${entry.id}`;
  };
  // The result follows the order of the records, not of the word: Decomposer, with Animals and
  // Plants, gets [1, 2].
  const isChosen = (category: GlossaryRecords['glossaryCategories'][number]) =>
    category.instance === instance && categories.includes(category.name);
  // The pattern for "@@" is lazy, so two marks in one text are not read as one long name.
  records.glossaryEntries.push({
    id,
    instance,
    userid: by,
    concept,
    definition: text.replace(/@@(.+?)@@/g, (_, name) => (name === 'picture' ? address! : findEntry(name))),
    categories: records.glossaryCategories.filter(isChosen).map((category) => category.id),
    aliases,
    usedynalink: false,
    casesensitive: false,
    fullmatch: false,
    timecreated: school.now - daysAgo * DAY,
    timemodified: school.now - changed * DAY,
    approved: word.isWaiting ? 0 : 1,
  });
}
