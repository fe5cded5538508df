/*
 * Downloads a glossary so that it can be browsed offline. readContent reads the lists, entries,
 * authors and categories, while findFiles names the files in the definitions and attachments. Both
 * get the entries from readEntries, which goes through the whole alphabetical list.
 */
import { inject } from '@angular/core';
import type { Glossary, GlossaryEntry } from '@contract/glossary';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import { type AddonModGlossaryBrowseMode, listBrowseModes } from './browse-modes';
import { AddonModGlossaryProvider } from './glossary.service';

export class AddonModGlossaryPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModGlossary';
  readonly modName = 'glossary';
  readonly component = AddonModGlossaryProvider.COMPONENT;
  /**
   * The middle part takes any name that ends in files, the other two only the whole name:
   * 'attachmentfiles' fits, 'entries2' does not.
   */
  readonly updatesNames = /^configuration$|^.*files$|^entries$/;

  private readonly glossaries = inject(AddonModGlossaryProvider);
  private readonly users = inject(CoreUserProvider);

  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    return this.glossaries.invalidateContent(siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Glossary> {
    return this.glossaries.getGlossary(courseId, id, siteId);
  }

  /** The list of each way to browse, the entries themselves with their authors, and what the form for a new one offers. */
  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const glossary = await this.readActivity(module, courseId, siteId);
    // Uses the mode's own read, so each list is asked for with the sorting that belongs to its
    // mode.
    const readList = ({ read }: AddonModGlossaryBrowseMode) =>
      this.glossaries.fetchAllEntries((from) => read(this.glossaries, glossary.id, from, siteId));
    // Only the first result is used, so readEntries must stay first. If one of the readings fails,
    // they all count as failed. When canaddentry is false, that value simply takes the place of
    // the categories.
    const [entries] = await Promise.all([
      this.readEntries(glossary, siteId),
      glossary.canaddentry && this.glossaries.getAllCategories(glossary.id, siteId),
      ...listBrowseModes(glossary.browsemodes).map(readList),
    ]);
    // Keyed by user, so an author counts once, with the picture of the last entry. Entries by
    // users 4, 7 and 4 give two profiles and two pictures.
    const authors = new Map(entries.map(({ userid, userpictureurl }) => [userid, userpictureurl]));
    await Promise.all([
      this.glossaries.keepEntries(entries, siteId),
      this.users.prefetchProfiles([...authors.keys()], courseId, siteId),
      ...[...authors.values()].map((address) => this.filepool.addToQueueByUrl(siteId, address)),
    ]);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const entries = await this.readEntries(await this.readActivity(module, courseId, siteId), siteId);
    // Files within the text are found by parsing its HTML, since attachments does not supply them
    // here.
    const files = entries.flatMap(({ attachments, definition }) => [
      ...this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(definition),
      ...attachments,
    ]);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...files];
  }

  private readEntries({ id }: Glossary, siteId: string): Promise<readonly GlossaryEntry[]> {
    return this.glossaries.fetchAllEntries((from) => this.glossaries.getEntriesByLetter(id, 'ALL', from, siteId));
  }
}
