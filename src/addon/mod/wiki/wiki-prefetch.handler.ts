/*
 * Makes a wiki readable without a network. The subwikis are listed first, then the pages of each,
 * then the text of each page. Files that those texts name are added to the ones the base class
 * finds. Most answers are not used here: they are read so that the same calls, made later without
 * a network, find them in the cache.
 */
import { inject } from '@angular/core';
import type { Wiki, WikiPage } from '@contract/wiki';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModWikiSubwikis } from './wiki-subwikis.service';
import { AddonModWikiProvider } from './wiki.service';

export class AddonModWikiPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModWiki';
  readonly modName = 'wiki';
  readonly component = AddonModWikiProvider.COMPONENT;
  /**
   * The pattern has no anchors, so a search with it also finds names that merely contain `pages`.
   */
  readonly updatesNames = /configuration|.*files|pages/;

  private readonly groups = inject(CoreGroupsProvider);
  private readonly subwikis = inject(AddonModWikiSubwikis);
  private readonly users = inject(CoreUserProvider);
  private readonly wikis = inject(AddonModWikiProvider);

  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    // Neither id narrows this. The cached answers of all wikis of the site get old together, as
    // the keys of pages name no wiki.
    return this.wikis.invalidateContent(siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Wiki> {
    return this.wikis.getWiki(courseId, id, siteId);
  }

  /** Links between the pages name the wiki, and not its course. Its parts are told apart by groups and people. */
  protected override async readContent(
    { id, instance }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const subwikis = await this.subwikis.list(instance, siteId);
    const owners = subwikis.map(({ userid }) => userid);
    // One failure rejects the whole step, so a download cannot pass as complete while names are
    // missing. Groups are asked for only if some subwiki has a group other than 0; otherwise
    // `false` stands in the array, which `Promise.all` accepts.
    await Promise.all([
      this.courseProvider.getModuleBasicInfoByInstance(instance, 'wiki', siteId),
      this.users.prefetchProfiles(owners, courseId, siteId),
      subwikis.some(({ groupid }) => groupid) && this.groups.getActivityAllowedGroups(id, undefined, siteId),
    ]);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const pages = await this.readPages(module.instance, siteId);
    const files = pages.flatMap(({ content }) =>
      this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(content),
    );
    return [...(await super.findFiles(module, courseId, single, siteId)), ...files];
  }

  /** All that the user may read. */
  private async readPages(wikiId: number, siteId: string): Promise<WikiPage[]> {
    const subwikis = await this.subwikis.list(wikiId, siteId);
    const lists = await Promise.all(subwikis.map((subwiki) => this.wikis.getSubwikiPages(subwiki, siteId)));
    // Page lists carry no text, so each page is one more request, and all of them start at once.
    return Promise.all(lists.flat().map(({ id }) => this.wikis.getPageContents(id, siteId)));
  }
}
