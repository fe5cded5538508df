import { Injectable, inject } from '@angular/core';
import type { Glossary, GlossaryCategory, GlossaryCategoryEntry, GlossaryEntry } from '@contract/glossary';
import { findActivity } from '@core/course/find-activity';
import { CoreError } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readOptions } from './entry-options';
import type { AddonModGlossaryEntries, AddonModGlossaryOfflineEntry } from './glossary.records';

const PREFIX = 'AddonModGlossary:';
/** What changes whenever somebody writes. */
const ENTRIES = `${PREFIX}entries:`;
const PER_PAGE = 25;

/** Glossaries and their entries on the site. A list comes page by page, each `from` the number of entries before it. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryProvider {
  static readonly COMPONENT = 'AddonModGlossary';
  /** In place of the id of a category. */
  static readonly SHOW_ALL_CATERGORIES = 0;
  /** Event: the user has written an entry. */
  static readonly ENTRY_ADDED_EVENT: CoreEventName<{ readonly glossaryId: number }> = 'addon_mod_glossary_entry_added';

  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  getGlossary(courseId: number, cmId: number, siteId?: string): Promise<Glossary> {
    return this.findGlossary(courseId, ({ coursemodule }) => coursemodule === cmId, siteId);
  }

  getGlossaryById(courseId: number, glossaryId: number, siteId?: string): Promise<Glossary> {
    return this.findGlossary(courseId, ({ id }) => id === glossaryId, siteId);
  }

  async getEntriesByLetter(
    glossaryid: number,
    letter: 'ALL',
    from: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntries> {
    const site = await this.sites.getSite(siteId);
    const args = { glossaryid, letter, from, limit: PER_PAGE };
    return site.read('mod_glossary_get_entries_by_letter', args, { cacheKey: listKey(glossaryid) });
  }

  /** An entry stands in each of its categories. */
  async getEntriesByCategory(
    glossaryid: number,
    categoryid: number,
    from: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntries<GlossaryCategoryEntry>> {
    const site = await this.sites.getSite(siteId);
    const args = { glossaryid, categoryid, from, limit: PER_PAGE };
    return site.read('mod_glossary_get_entries_by_category', args, { cacheKey: listKey(glossaryid) });
  }

  async getEntriesByDate(
    glossaryid: number,
    order: 'CREATION' | 'UPDATE',
    direction: 'ASC' | 'DESC',
    from: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntries> {
    const site = await this.sites.getSite(siteId);
    const args = { glossaryid, order, direction, from, limit: PER_PAGE };
    return site.read('mod_glossary_get_entries_by_date', args, { cacheKey: listKey(glossaryid) });
  }

  async getEntriesByAuthor(
    glossaryid: number,
    letter: 'ALL',
    field: 'LASTNAME',
    direction: 'ASC' | 'DESC',
    from: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntries> {
    const site = await this.sites.getSite(siteId);
    const args = { glossaryid, letter, field, direction, from, limit: PER_PAGE };
    return site.read('mod_glossary_get_entries_by_author', args, { cacheKey: listKey(glossaryid) });
  }

  /** Without a network a downloaded glossary is searched on the device, which does not know the other names of its words. */
  async searchGlossaryEntries(
    text: string,
    glossaryid: number,
    from: number,
    siteId?: string,
  ): Promise<AddonModGlossaryEntries> {
    const site = await this.sites.getSite(siteId);
    const args = { glossaryid, text, from, limit: PER_PAGE };
    try {
      return await site.read('mod_glossary_search_entries', args, { cacheKey: listKey(glossaryid) });
    } catch (error) {
      const all = CoreError.isSilence(error) && (await this.findAllEntries(glossaryid, siteId));
      if (!all) {
        throw error;
      }
      const found = all.filter((entry) => this.holds(entry, text));
      return { entries: found.slice(from), total: found.length };
    }
  }

  /** All pages of a list, of which `read` gives one. */
  async fetchAllEntries<Entry>(
    read: (from: number) => Promise<AddonModGlossaryEntries<Entry>>,
  ): Promise<readonly Entry[]> {
    const all: Entry[] = [];
    for (;;) {
      const { entries, total } = await read(all.length);
      all.push(...entries);
      if (!entries.length || all.length >= total) {
        return all;
      }
    }
  }

  async getAllCategories(glossaryid: number, siteId?: string): Promise<GlossaryCategory[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${PREFIX}categories:${glossaryid}` };
    return (await site.read('mod_glossary_get_categories', { glossaryid }, options)).categories;
  }

  async getEntry(entryid: number, siteId?: string): Promise<GlossaryEntry> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_glossary_get_entry', { entryid }, { cacheKey: entryKey(entryid) });
  }

  /** For entries that came in a list just now: `getEntry` need not ask for each. */
  async keepEntries(entries: readonly GlossaryEntry[], siteId?: string): Promise<void> {
    const answers = entries.map((answer) => ({ cacheKey: entryKey(answer.id), args: { entryid: answer.id }, answer }));
    await (await this.sites.getSite(siteId)).keepAnswers('mod_glossary_get_entry', answers);
  }

  async invalidateEntry(entryId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(entryKey(entryId));
  }

  /** The next reading asks the site for the glossaries, their categories and entries. */
  async invalidateContent(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(PREFIX);
  }

  async sendEntry(entry: AddonModGlossaryOfflineEntry, siteId: string, callid: string): Promise<void> {
    const { glossaryid, concept, definition, options, attachments } = entry;
    const site = await this.sites.getSite(siteId);
    // Files are a draft area of the site by now.
    const files = attachments ? { attachmentsid: attachments as number } : {};
    const written = { concept, definition, options: readOptions(options), ...files };
    await site.write('mod_glossary_add_entry', { glossaryid, ...written }, { callid, outdates: ENTRIES });
  }

  async logView(glossaryid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_glossary_log_view', { glossaryid });
  }

  async logEntryView(entryid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_glossary_log_entry_view', { entryid });
  }

  private findAllEntries(glossaryId: number, siteId?: string): Promise<readonly GlossaryEntry[] | undefined> {
    const read = (from: number) => this.getEntriesByLetter(glossaryId, 'ALL', from, siteId);
    return this.fetchAllEntries(read).catch(() => undefined);
  }

  private holds({ concept, definition }: GlossaryEntry, text: string): boolean {
    const words = `${concept} ${this.textUtils.cleanTags(definition)}`;
    return words.toLocaleLowerCase().includes(text.trim().toLocaleLowerCase());
  }

  private async findGlossary(
    courseId: number,
    isWanted: (glossary: Glossary) => boolean,
    siteId?: string,
  ): Promise<Glossary> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${PREFIX}glossaries:${courseId}` };
    const args = { courseids: [courseId] };
    const { glossaries } = await site.readShared('mod_glossary_get_glossaries_by_courses', args, options);
    return findActivity(glossaries, isWanted);
  }
}

function listKey(glossaryId: number): string {
  return `${ENTRIES}${glossaryId}`;
}

function entryKey(entryId: number): string {
  return `${PREFIX}entry:${entryId}`;
}
