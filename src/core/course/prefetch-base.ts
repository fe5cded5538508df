import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreModuleDownloads } from './module-downloads.service';
import { type CoreCourseModulePrefetchHandler, placeOf } from './prefetch.records';

/** Fetches what an activity needs without a network, and queues its files. */
export type CorePrefetchFunction = (
  module: CoreCourseModuleRecord,
  courseId: number,
  single: boolean,
  siteId: string,
) => Promise<void>;

/** The description with its files. */
type Described = Pick<Activity, 'intro' | 'introfiles'>;

/**
 * The base of the handlers that download activities. It keeps the download's status, its files and its failures. A
 * handler names the changes that make a copy stale, and says what the activity reads and shows:
 *
 *     export class AddonModForumPrefetchHandler extends CoreCourseModulePrefetchBase {
 *       readonly name = 'AddonModForum';
 *       readonly modName = 'forum';
 *       readonly component = AddonModForumProvider.COMPONENT;
 *       readonly updatesNames = /configuration|.*files|discussions/;
 *       invalidateContent(…) { … }
 *       protected readActivity(…) { … }
 *       protected override async readContent(…) { … }
 *       protected override async findFiles(…) {
 *         return [...(await super.findFiles(…)), …];
 *       }
 *     }
 *
 * What is read twice within a download is asked once. `CoreCourseContentPrefetchBase` is for activities that are mainly
 * files.
 */
export abstract class CoreCourseModulePrefetchBase implements CoreCourseModulePrefetchHandler {
  abstract readonly name: string;
  abstract readonly modName: string;
  abstract readonly component: string;
  abstract readonly updatesNames: RegExp;

  protected readonly courseProvider = inject(CoreCourseProvider);
  protected readonly domUtils = inject(CoreDomUtilsProvider);
  protected readonly filepool = inject(CoreFilepoolProvider);
  protected readonly sites = inject(CoreSitesProvider);
  private readonly downloads = inject(CoreModuleDownloads);

  abstract invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void>;

  isEnabled(): boolean | Promise<boolean> {
    return true;
  }

  prefetch(module: CoreCourseModuleRecord, courseId: number, single: boolean, siteId?: string): Promise<void> {
    return this.prefetchPackage(module, courseId, single, (...args) => this.fetchAll(...args), siteId);
  }

  /** For questions about sizes: without an answer there are none. */
  async getFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<CoreDownloadableFile[]> {
    try {
      return await this.findFiles(module, courseId, single, siteId);
    } catch {
      return [];
    }
  }

  /** The activity as the site describes it; nothing when its module will do. */
  protected abstract readActivity(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<Described | undefined>;

  /** All files that the activity needs; fails when they cannot be found out. */
  protected async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    _single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    return this.getIntroFilesFromInstance(module, await this.readActivity(module, courseId, siteId));
  }

  /**
   * Asks the site for what the activity shows besides, so that it is there without a network. Files that belong to no
   * activity, such as pictures of users, are queued here.
   */
  protected async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
    single: boolean,
  ): Promise<void>;
  protected async readContent(): Promise<void> {}

  /** Gets what `findFiles` found. The download waits for all that is queued for the module. */
  protected storeFiles(
    module: CoreCourseModuleRecord,
    files: readonly CoreDownloadableFile[],
    siteId: string,
  ): Promise<void> {
    return this.filepool.addFilesToQueue(siteId, files, this.component, module.id);
  }

  /**
   * Runs the function as the download of the module, which is done when all its files are here. Fails when the site
   * is not reached, where stored answers would pass for what it has now.
   */
  protected prefetchPackage(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    prefetchFunction: CorePrefetchFunction,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    return this.downloads.run(placeOf(this, module, courseId, siteId), async () => {
      const site = await this.sites.getSite(siteId);
      const fetch = () => prefetchFunction(module, courseId, single, siteId);
      const fetchNew = async (error: unknown) => {
        if (!CoreError.hasCode(error, 'notfound')) {
          throw error;
        }
        // The list of activities on this device may be older than this one.
        await this.invalidateContent(module.id, courseId, siteId);
        await fetch();
      };
      await site.requireNewAnswers(() => fetch().catch(fetchNew));
      await this.filepool.waitForFiles(siteId, this.component, module.id);
    });
  }

  /** The files of the description. */
  protected getIntroFilesFromInstance(module: CoreCourseModuleRecord, instance?: Described): CoreDownloadableFile[] {
    const html = instance?.intro ?? module.description ?? '';
    return instance?.introfiles.length
      ? instance.introfiles
      : this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(html);
  }

  private async fetchAll(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<void> {
    await this.readContent(module, courseId, siteId, single);
    await this.storeFiles(module, await this.findFiles(module, courseId, single, siteId), siteId);
  }
}
