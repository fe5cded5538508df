import { Injectable, inject } from '@angular/core';
import type { SiteArgs } from '@contract/functions';
import { CoreConstants } from '@core/services/constants';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { CHECK_UPDATES_TIMES } from './course-updates.table';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreModuleDownloads, type CoreStoredDownload } from './module-downloads.service';
import { type CoreCourseModulePrefetchHandler, placeOf } from './prefetch.records';

type FindHandler = (module: CoreCourseModuleRecord) => Promise<CoreCourseModulePrefetchHandler | undefined>;
type Question = SiteArgs<'core_course_get_module_changes'>['modules'][number];

const INTERVAL = 5 * 60;

/** Asks the site which downloaded modules of a course have changed since, and marks them stale. */
@Injectable({ providedIn: 'root' })
export class CoreCourseUpdates {
  private readonly clock = inject(CoreSiteClock);
  private readonly course = inject(CoreCourseProvider);
  private readonly downloads = inject(CoreModuleDownloads);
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
      // The clock of the device may have been set back since.
      const isDue = Math.abs(now - (last?.time ?? 0)) >= INTERVAL;
      if (isDue && site.wsAvailable('core_course_get_module_changes')) {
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
    const findStored = await this.downloads.readStored(siteId);
    const questions = await Promise.all(
      modules.map(async (module) => {
        const handler = await findHandler(module);
        return (
          handler && ask(handler, module, courseid, siteId, findStored(placeOf(handler, module, courseid, siteId)))
        );
      }),
    );
    const asked = questions.filter((question) => question !== undefined);
    if (!asked.length) {
      return;
    }
    const { changes } = await site.write('core_course_get_module_changes', { courseid, modules: asked });
    for (const { moduleid, names } of changes) {
      const module = modules.find(({ id }) => id === moduleid);
      const handler = module && (await findHandler(module));
      if (handler && names.some((name) => matchesWhole(handler.updatesNames, name))) {
        // Else the next download would take the old answers for the new ones.
        const place = placeOf(handler, module, courseid, siteId);
        await handler.invalidateContent(moduleid, courseid, siteId);
        this.downloads.noteAskedAnew([place], this.clock.timestamp(siteId));
        await this.downloads.setStored(place, CoreConstants.STALE);
      }
    }
  }

  private async remember(courseId: number, siteId: string, time: number): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await tryToStore(site.getDb().insertRecord(CHECK_UPDATES_TIMES.name, { courseId, time }));
  }
}

/** Nothing for a module that is not on the device, or whose changes the site does not tell in full. */
async function ask(
  handler: CoreCourseModulePrefetchHandler,
  module: CoreCourseModuleRecord,
  courseId: number,
  siteId: string,
  { status, downloadTime }: CoreStoredDownload,
): Promise<Question | undefined> {
  const isTold =
    status === CoreConstants.DOWNLOADED && ((await handler.canUseCheckUpdates?.(module, courseId, siteId)) ?? true);
  return isTold ? { moduleid: module.id, since: downloadTime } : undefined;
}

function matchesWhole({ source }: RegExp, name: string): boolean {
  return new RegExp(`^(?:${source})$`).test(name);
}
