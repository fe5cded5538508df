/*
 * Gathers what a database needs for use without a connection. `readContent` makes the readings for
 * fields, authors and comments and queues the authors' pictures, while `findFiles` lists the files
 * of templates, style sheet and entries. Both start from the activity and then walk the entries of
 * the groups that the user can choose, so a change to `readEntries` affects both.
 */
import { inject } from '@angular/core';
import type { Database, DatabaseEntry } from '@contract/database';
import { CoreCommentsProvider } from '@core/comments/comments.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { escapeHtml } from '@core/services/escape-html';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModDataHelperProvider } from './data-helper.service';
import { AddonModDataProvider } from './data.service';
import { findPictures } from './template/style-sheet';

export class AddonModDataPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModData';
  readonly modName = 'data';
  readonly component = AddonModDataProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|entries/;

  private readonly comments = inject(CoreCommentsProvider);
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly helper = inject(AddonModDataHelperProvider);
  private readonly users = inject(CoreUserProvider);

  async invalidateContent(moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    // The data service is given just the site, while groups and comments are narrowed to this
    // module.
    await Promise.all([
      this.dataProvider.invalidateContent(siteId),
      this.groups.invalidateActivityGroupInfo(moduleId, undefined, siteId),
      this.comments.invalidateCommentsByInstance('module', moduleId, siteId),
    ]);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Database> {
    return this.dataProvider.getDatabase(courseId, id, siteId);
  }

  /** The authors, and what is said about the entries. */
  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const database = await this.readActivity(module, courseId, siteId);
    // The entries must come first, because the pictures, authors and comments below are derived
    // from them.
    const entries = await this.readEntries(database, siteId);
    const pictures = new Set(entries.map(({ userpictureurl }) => userpictureurl));
    // Someone with several entries is asked for once: entries by users 4, 4 and 9 give `[4, 9]`.
    const authors = [...new Set(entries.map(({ userid }) => userid))];
    // These run together, and one that rejects makes the whole reading fail. Comments are read per
    // entry, and not at all when the database has them turned off.
    await Promise.all([
      this.dataProvider.getFields(database.id, siteId),
      // Links to entries name the database by its own id.
      this.courseProvider.getModuleBasicInfoByInstance(database.id, this.modName, siteId),
      ...[...pictures].map((address) => this.filepool.addToQueueByUrl(siteId, address)),
      this.users.prefetchProfiles(authors, courseId, siteId),
      ...(database.comments ? entries : []).map(({ id }) =>
        this.comments.getComments('module', module.id, 'mod_data', id, 'database_entry', 0, siteId),
      ),
    ]);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const database = await this.readActivity(module, courseId, siteId);
    const { listtemplateheader, listtemplate, listtemplatefooter, singletemplate, asearchtemplate } = database;
    const contents = (await this.readEntries(database, siteId)).flatMap((entry) => entry.contents);
    const templates = [listtemplateheader, listtemplate, listtemplatefooter, singletemplate, asearchtemplate];
    // Wrapping style sheet pictures as image tags lets the extractor below find them along with
    // those in the templates. Escaping keeps a quote in an address from ending the attribute.
    const styled = findPictures(database.csstemplate).map((address) => `<img src="${escapeHtml(address)}">`);
    const html = [...templates, ...styled, ...contents.map(({ content }) => content)].join('\n');
    return [
      ...(await super.findFiles(module, courseId, single, siteId)),
      ...contents.flatMap(({ files = [] }) => files),
      ...this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(html),
    ];
  }

  /** Those of all groups that the user can choose, as the screens ask for them. */
  private async readEntries({ id, coursemodule }: Database, siteId: string): Promise<DatabaseEntry[]> {
    const { groups } = (await this.helper.getRights(id, coursemodule, siteId)).groupInfo;
    // Keyed by id, because an entry can turn up under all participants and again under its own
    // group. It is then returned once, as last read.
    const found = new Map<number, DatabaseEntry>();
    // A database without groups to choose from is read once, with group 0.
    for (const groupId of groups.length ? groups.map((group) => group.id) : [0]) {
      // The result is not used; the call is made for the reading itself. Group 0 is passed as
      // undefined, the same form in which `getRights` asks.
      await this.dataProvider.getDatabaseAccessInformation(id, groupId || undefined, siteId);
      for await (const entries of this.dataProvider.readAllPages(id, groupId, siteId)) {
        entries.forEach((entry) => found.set(entry.id, entry));
      }
    }
    return [...found.values()];
  }
}
