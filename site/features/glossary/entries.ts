/*
 * Opens glossaries and entries for a visitor and describes entries in the shape of the contract.
 * `openGlossary` joins the stored glossary with its visitor and module, and the rights are worked
 * out from that. Single entries and whole lists go through the same `mayRead`, so an entry that is
 * missing from the list cannot be opened by its id either.
 */
import type { GlossaryEntry } from '@contract/glossary';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { fileRecord, moduleContext } from '../../files';
import type { Account } from '../../records/accounts';
import type { SiteState } from '../../state';
import { liesIn } from '../../uploads';
import type { OpenGlossary, StoredEntry } from './records';

export function openGlossary(visitor: Visitor, instance: number): OpenGlossary {
  const module = openActivity(visitor, 'glossary', instance);
  const glossary = visitor.site.records.glossaries.find((other) => other.instance === instance)!;
  return { ...glossary, visitor, module };
}

/**
 * A closed glossary still takes entries from teachers. Without a role in the course nobody adds
 * any.
 */
export function mayAdd({ visitor, module, isClosed }: OpenGlossary): boolean {
  const role = roleIn(visitor, module.courseid);
  return role === 'teacher' || (role !== undefined && !isClosed);
}

/** The entry with its glossary, for those who may read it. */
export function openEntry(visitor: Visitor, id: number): [OpenGlossary, StoredEntry] {
  const entry = visitor.site.records.glossaryEntries.find((other) => other.id === id);
  const glossary = entry && openGlossary(visitor, entry.instance);
  // An unknown id and an entry that still waits get the same refusal, so the answer does not tell
  // which it was.
  if (!glossary || !mayRead(glossary, entry)) {
    refuse('notfound', 'There is no such entry, or it waits for approval.');
  }
  return [glossary, entry];
}

/** What the user may read, by the alphabet. */
export function entriesOf(glossary: OpenGlossary): StoredEntry[] {
  // `filter` makes a new array, so sorting here, or later by a caller, leaves the order of the
  // records alone. The id settles ties between equal concepts.
  return glossary.visitor.site.records.glossaryEntries
    .filter((entry) => entry.instance === glossary.instance && mayRead(glossary, entry))
    .sort((one, other) => compare(one.concept, other.concept) || one.id - other.id);
}

export function describeEntry({ visitor, module }: OpenGlossary, entry: StoredEntry): GlossaryEntry {
  const { site } = visitor;
  const { id, instance, userid, concept, definition, timecreated, timemodified, approved } = entry;
  const { fullname, profileimageurl } = site.personOf(authorOf(site, entry));
  const place = { contextid: moduleContext(module.id), component: 'mod_glossary', area: 'attachment', itemid: id };
  const attachments = site.records.files.filter((file) => liesIn(file, place)).map((file) => fileRecord(site, file));
  return {
    id,
    glossaryid: instance,
    userid,
    userfullname: fullname,
    userpictureurl: profileimageurl,
    concept,
    definition,
    attachment: attachments.length > 0,
    attachments,
    timecreated,
    timemodified,
    approved,
  };
}

export function authorOf({ records }: SiteState, { userid }: StoredEntry): Account {
  return records.accounts.find((account) => account.id === userid)!;
}

/** As in a printed list: "éclair" stands beside "eclipse". */
export function compare(one: string, other: string): number {
  // Case and accents make no difference, so "Éclair" and "eclair" give 0, which `addEntry` takes
  // for the same concept. Numbers inside count by value: "knot 2" comes before "knot 10".
  return one.localeCompare(other, 'en', { sensitivity: 'base', numeric: true });
}

/**
 * Authors see their own entries while these wait for approval, and teachers see all.
 */
function mayRead({ visitor, module }: OpenGlossary, { userid, approved }: StoredEntry): boolean {
  return approved === 1 || userid === visitor.account.id || roleIn(visitor, module.courseid) === 'teacher';
}
