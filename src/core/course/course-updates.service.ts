import { Injectable, inject } from '@angular/core';
import type { SiteArgs } from '@contract/functions';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreConstants } from '@core/services/constants';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CHECK_UPDATES_TIMES } from './course-updates.table';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreModuleDownloads } from './module-downloads.service';
import type { CoreCourseModulePrefetchHandler } from './prefetch.records';

type FindHandler = (module: CoreCourseModuleRecord) => Promise<CoreCourseModulePrefetchHandler | undefined>;
type Question = SiteArgs<'core_course_get_module_changes'>['modules'][number];

const INTERVAL = 5 * 60;

/** Asks the site which downloaded modules of a course have changed since, and marks them stale. */
@Injectable({ providedIn: 'root' })
export class CoreCourseUpdates {
  private readonly course = inject(CoreCourseProvider);
  private readonly downloads = inject(CoreModuleDownloads);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCourseUpdates');
  private readonly sites = inject(CoreSitesProvider);
  private readonly time = inject(CoreTimeUtilsProvider);
  /** One run serves all rows of a course page. */
  private readonly running = new Map<string, Promise<void>>();

  /** Asks at most every few minutes. Without an answer of the site the modules keep their status. */
  check(courseId: number, siteId: string, findHandler: FindHandler): Promise<void> {
    const key = `${siteId} ${courseId}`;
    const running =
      this.running.get(key) ?? this.run(courseId, siteId, findHandler).finally(() => this.running.delete(key));
    this.running.set(key, running);
    return running;
  }

  /** The next check asks the site. */
  async invalidate(courseId: number, siteId: string): Promise<void> {
    await this.remember(courseId, siteId, 0);
  }

  private async run(courseId: number, siteId: string, findHandler: FindHandler): Promise<void> {
    try {
      const site = await this.sites.getSite(siteId);
      const [last] = await site.getDb().getRecords<{ time: number }>(CHECK_UPDATES_TIMES.name, { courseId });
      const now = this.time.timestamp();
      if (site.wsAvailable('core_course_get_module_changes') && now - (last?.time ?? 0) >= INTERVAL) {
        await this.markStale(courseId, site, findHandler);
        await this.remember(courseId, siteId, now);
      }
    } catch (error) {
      this.logger.debug('The changes of a course could not be read', error);
    }
  }

  private async markStale(courseid: number, site: CoreSite, findHandler: FindHandler): Promise<void> {
    const siteId = site.getId();
    const modules = this.course.getSectionsModules(await this.course.getSections(courseid, false, true, siteId));
    const questions = await Promise.all(modules.map((module) => this.ask(module, courseid, siteId, findHandler)));
    const asked = questions.filter((question) => question !== undefined);
    if (!asked.length) {
      return;
    }
    const { changes } = await site.write('core_course_get_module_changes', { courseid, modules: asked });
    for (const { moduleid, names } of changes) {
      const handler = await findHandler(modules.find(({ id }) => id === moduleid)!);
      if (handler && names.some((name) => matchesWhole(handler.updatesNames, name))) {
        const place = { siteId, component: handler.component, moduleId: moduleid };
        // Else the next download would take the old answers for the new ones.
        await handler.invalidateContent(moduleid, courseid, siteId);
        await this.downloads.setStored(place, CoreConstants.STALE);
      }
    }
  }

  /** Nothing for a module that is not on the device, or whose changes the site does not tell in full. */
  private async ask(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
    findHandler: FindHandler,
  ): Promise<Question | undefined> {
    const handler = await findHandler(module);
    const place = { siteId, component: handler?.component ?? '', moduleId: module.id };
    if (!handler || (await this.downloads.getStored(place)) !== CoreConstants.DOWNLOADED) {
      return undefined;
    }
    const isTold = (await handler.canUseCheckUpdates?.(module, courseId, siteId)) ?? true;
    const since = await this.filepool.getPackageDownloadTime(siteId, handler.component, module.id);
    return isTold ? { moduleid: module.id, since } : undefined;
  }

  private async remember(courseId: number, siteId: string, time: number): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.getDb().insertRecord(CHECK_UPDATES_TIMES.name, { courseId, time });
  }
}

function matchesWhole({ source }: RegExp, name: string): boolean {
  return new RegExp(`^(?:${source})$`).test(name);
}
