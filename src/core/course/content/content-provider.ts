import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { findActivity } from '@core/course/find-activity';
import { settleAll } from '@core/services/settle-all';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The functions whose answer is a list of such activities and nothing else. */
type ListFunction<Item> = {
  [Name in SiteFunctionName]: SiteAnswer<Name> extends Record<string, Item[]> ? Name : never;
}[SiteFunctionName];

/**
 * The base of the services of activities that show what lies on the site, such as files: reads the records of one type,
 * and tells the site of views.
 */
export abstract class CoreCourseContentProvider<Item extends Activity = Activity> {
  protected readonly course = inject(CoreCourseProvider);
  protected readonly sites = inject(CoreSitesProvider);

  /** @param component names the stored answers */
  protected constructor(
    private readonly component: string,
    private readonly listFunction: ListFunction<Item>,
  ) {}

  protected abstract sendView(site: CoreSite, instanceId: number, part?: string): Promise<unknown>;

  /** Without the records of such activities their modules stand in, so that every site will do that gives files. */
  isPluginEnabled(): boolean {
    return this.sites.getCurrentSite()?.canDownloadFiles() ?? false;
  }

  /** Whether the site gives the records of such activities. */
  isRecordAvailable(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable(this.listFunction) ?? false;
  }

  async getRecord(courseId: number, moduleId: number, siteId?: string): Promise<Item> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: this.getCacheKey(courseId) };
    const answer = await site.readShared(
      this.listFunction,
      { courseids: [courseId] } as SiteArgs<ListFunction<Item>>,
      options,
    );
    const [activities] = Object.values(answer) as Item[][];
    return findActivity(activities, ({ coursemodule }) => coursemodule === moduleId);
  }

  /** The next reading asks the site for the activity and its list of files. */
  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await settleAll([
      site.invalidateWsCacheForKey(this.getCacheKey(courseId)),
      this.course.invalidateModule(moduleId, siteId),
    ]);
  }

  /** @param part what the user sees of an activity that is read part by part */
  async logView(instanceId: number, part?: string): Promise<void> {
    await this.sendView(await this.sites.getSite(), instanceId, part);
  }

  /** For what the user opens beside the app, or within the activity. Never fails, so that nobody need wait for it. */
  async logOpened(
    { instance, completionstatus }: CoreCourseModuleRecord,
    courseId: number,
    part?: string,
  ): Promise<void> {
    const siteId = this.sites.getCurrentSiteId();
    try {
      await this.logView(instance, part);
      await this.course.checkModuleCompletion(courseId, completionstatus, siteId);
    } catch {
      // What the site did not hear of cannot have completed the activity.
    }
  }

  protected getCacheKey(courseId: number): string {
    return `${this.component}:${courseId}`;
  }
}
