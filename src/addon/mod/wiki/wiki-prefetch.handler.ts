import { inject } from '@angular/core';
import type { Wiki, WikiPage } from '@contract/wiki';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModWikiSubwikis } from './wiki-subwikis.service';
import { AddonModWikiProvider } from './wiki.service';

export class AddonModWikiPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModWiki';
  readonly modName = 'wiki';
  readonly component = AddonModWikiProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|pages/;

  private readonly subwikis = inject(AddonModWikiSubwikis);
  private readonly wikis = inject(AddonModWikiProvider);

  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    return this.wikis.invalidateContent(siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Wiki> {
    return this.wikis.getWiki(courseId, id, siteId);
  }

  /** Links between the pages name the wiki, and not its course. */
  protected override async readContent({ instance }: CoreCourseModuleRecord, _: number, siteId: string): Promise<void> {
    await this.courseProvider.getModuleBasicInfoByInstance(instance, 'wiki', siteId);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const pages = await this.readPages(await this.readActivity(module, courseId, siteId), siteId);
    const files = pages.flatMap(({ content }) =>
      this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(content),
    );
    return [...(await super.findFiles(module, courseId, single, siteId)), ...files];
  }

  /** All that the user may read. */
  private async readPages(wiki: Wiki, siteId: string): Promise<WikiPage[]> {
    const subwikis = await this.subwikis.find(wiki, siteId);
    const lists = await Promise.all(subwikis.map((subwiki) => this.wikis.getSubwikiPages(subwiki, siteId)));
    return Promise.all(lists.flat().map(({ id }) => this.wikis.getPageContents(id, siteId)));
  }
}
