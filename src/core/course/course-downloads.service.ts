import { DestroyRef, Injectable, inject } from '@angular/core';
import { type CoreDownloadSize, CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { isPassingFailure } from '@core/filepool/passing-failure';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { inLines } from '@core/services/in-lines';
import { joinFailures } from '@core/services/join-failures';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { Network } from '@platform/network';
import { NetworkReturn } from '@platform/network-return';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreDownloadRuns, type CorePrefetchProgress } from './download-runs.service';
import { CoreModuleDownloads, type CoreModulePlace } from './module-downloads.service';
import { CoreCourseModulePrefetchDelegate } from './prefetch-delegate.service';

/** What a download of a course, or of a part of it, fetches. */
export interface CoreDownloadPlan {
  readonly courseId: number;
  readonly siteId: string;
  readonly modules: readonly CoreCourseModuleRecord[];
  readonly size: CoreDownloadSize;
  /** What the texts of the course page show. It is small, and nobody knows how small. */
  readonly pictures: readonly CoreDownloadableFile[];
}

interface PlanOptions {
  /** For a part of the course. */
  readonly isWanted?: (module: CoreCourseModuleRecord) => boolean;
  /** Whether all is fetched again when nothing is missing. */
  readonly again?: boolean;
}

type Report = (progress: CorePrefetchProgress) => void;

/** The files of course pages are kept under this name. */
const COMPONENT = 'CoreCourse';
/** Activities at the same time. */
const LINES = 3;
/** How often an activity is asked for while the device says that it has a network. */
const TRIES = 3;
/** In milliseconds. A download changes many activities in a row. */
const PAUSE = 300;

/** Downloads many activities, and keeps the status of their course in step with theirs. */
@Injectable({ providedIn: 'root' })
export class CoreCourseDownloads {
  private readonly clock = inject(CoreSiteClock);
  private readonly course = inject(CoreCourseProvider);
  private readonly delegate = inject(CoreCourseModulePrefetchDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly downloads = inject(CoreModuleDownloads);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCourseDownloads');
  private readonly network = inject(Network);
  private readonly runs = inject(CoreDownloadRuns);
  private readonly updates = new Map<string, ReturnType<typeof setTimeout>>();

  constructor() {
    inject(CoreEventsProvider).on(CoreModuleDownloads.MODULE_STATUS_CHANGED, ({ courseId, siteId }) => {
      if (courseId) {
        this.updateSoon(courseId, siteId!);
      }
    });
    inject(DestroyRef).onDestroy(() => this.updates.forEach((timer) => clearTimeout(timer)));
  }

  /** One status that stands for all the modules. Those that the user may not open do not count. */
  async getStatus(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    siteId?: string,
  ): Promise<CoreDownloadStatus> {
    return combine([...(await this.delegate.getModulesStatuses(modules.filter(isOpen), courseId, siteId)).values()]);
  }

  /** Asks the site what the course has now, and finds out what of it is missing here. */
  async plan(
    courseId: number,
    siteId: string,
    { isWanted = () => true, again = true }: PlanOptions = {},
  ): Promise<CoreDownloadPlan> {
    const time = this.clock.timestamp(siteId);
    const sections = await this.course.readForDownload(courseId, siteId);
    const modules = this.course.getSectionsModules(sections).filter((module) => isOpen(module) && isWanted(module));
    const statuses = await this.delegate.getModulesStatuses(modules, courseId, siteId);
    const having = (...wanted: CoreDownloadStatus[]) => modules.filter(({ id }) => wanted.includes(statuses.get(id)!));
    const { NOT_ON_DEVICE, STALE, IN_PROGRESS, DOWNLOADED } = CoreConstants;
    let wanted = having(NOT_ON_DEVICE, STALE, IN_PROGRESS);
    if (again && !wanted.length) {
      wanted = having(DOWNLOADED);
    }
    await this.delegate.invalidateModules(wanted, courseId, siteId);
    // They were read a moment ago.
    await this.course.keepModules(courseId, sections, siteId);
    this.downloads.noteAskedAnew(await this.delegate.findPlaces(wanted, courseId, siteId), time);
    const size = await this.delegate.getDownloadSize(wanted, courseId, false, siteId);
    const shown = sections.filter((section) => (section.modules ?? []).every(isWanted));
    return { courseId, siteId, modules: wanted, size, pictures: this.findPictures(shown) };
  }

  /** A module that fails does not keep the others from coming, unless they would fail too. */
  async fetch({ modules, courseId, siteId, pictures }: CoreDownloadPlan, report: Report): Promise<void> {
    await this.filepool.addFilesToQueue(siteId, pictures, COMPONENT, courseId);
    const places = await this.delegate.findPlaces(modules, courseId, siteId);
    const failures: unknown[] = [];
    let count = 0;
    report({ count, total: modules.length });
    this.downloads.startWaiting(places);
    const endWaiting = (own: readonly CoreModulePlace[]) =>
      settleAll(own.map((place) => this.downloads.endWaiting(place)));
    try {
      await inLines(modules, LINES, async (module) => {
        if (!failures.some(isPassingFailure)) {
          await this.fetchModule(module, courseId, siteId).catch((error) => failures.push(error));
        }
        count++;
        report({ count, total: modules.length });
        await endWaiting(places.filter(({ moduleId }) => moduleId === module.id));
      });
      // One that is gone keeps nothing else from being there.
      await this.filepool.waitForFiles(siteId, COMPONENT, courseId).catch(() => undefined);
    } finally {
      await endWaiting(places);
    }
    if (failures.length) {
      throw joinFailures(failures);
    }
  }

  /** The same for a whole course, whose status tells of it. */
  async fetchCourse(plan: CoreDownloadPlan, report: Report): Promise<void> {
    const { courseId, siteId } = plan;
    await this.course.setCourseStatus(courseId, CoreConstants.IN_PROGRESS, siteId);
    try {
      await this.fetch(plan, report);
      await this.course.setCourseStatus(courseId, CoreConstants.DOWNLOADED, siteId);
    } catch (error) {
      await this.course.setCoursePreviousStatus(courseId, siteId);
      throw error;
    } finally {
      this.updateSoon(courseId, siteId!);
    }
  }

  /**
   * Brings the stored status of the course in step with its activities.
   *
   * @param preferCache does without those that the site may have added
   */
  async updateStatus(courseId: number, siteId: string, preferCache = false): Promise<void> {
    const sections = await this.course.getSections(courseId, false, true, siteId, preferCache);
    const status = await this.getStatus(this.course.getSectionsModules(sections), courseId, siteId);
    const { NO_DOWNLOAD, IN_PROGRESS } = CoreConstants;
    const isSettled = status !== NO_DOWNLOAD && status !== IN_PROGRESS && !this.runs.find(courseRun(siteId, courseId));
    if (isSettled && (await this.course.getCourseStatus(courseId, siteId)) !== status) {
      await this.course.setCourseStatus(courseId, status, siteId);
    }
  }

  /** Activities bring those of their descriptions themselves, but the row of a text is all that there is of it. */
  private findPictures(sections: readonly CoreCourseSectionRecord[]): readonly CoreDownloadableFile[] {
    return sections
      .flatMap(({ summary, modules = [] }) => [
        summary,
        ...modules.filter(isOpen).map(({ description }) => description),
      ])
      .flatMap((text) => (text ? this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(text) : []));
  }

  private updateSoon(courseId: number, siteId: string): void {
    const key = courseRun(siteId, courseId);
    clearTimeout(this.updates.get(key));
    const update = async () => {
      this.updates.delete(key);
      // A download of the whole course ends with an update.
      if (!this.runs.find(key)) {
        await this.updateStatus(courseId, siteId, true);
      }
    };
    const tell = (error: unknown) => this.logger.debug('The download status of a course is not up to date', error);
    this.updates.set(
      key,
      setTimeout(() => update().catch(tell), PAUSE),
    );
  }

  /** On the way the network comes and goes. It may be back before anybody looks. */
  private async fetchModule(module: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<void> {
    const networkReturn = new NetworkReturn();
    let tries = 0;
    for (;;) {
      try {
        return await this.delegate.prefetchModule(module, courseId, false, siteId);
      } catch (error) {
        const isOnline = this.network.online();
        const isUnreachable = error instanceof CoreError && error.kind === 'unreachable';
        if (isOnline && (!isUnreachable || ++tries === TRIES)) {
          throw error;
        }
      }
      do {
        await networkReturn.wait();
      } while (!this.network.online());
    }
  }
}

/** Name of the download of a whole course. */
export function courseRun(siteId: string, courseId: number): string {
  return `${siteId} course ${courseId}`;
}

function isOpen({ uservisible }: CoreCourseModuleRecord): boolean {
  return uservisible !== false;
}

/** The first of these that one of them has; those that cannot be downloaded do not count. */
export function combine(statuses: readonly CoreDownloadStatus[]): CoreDownloadStatus {
  const { IN_PROGRESS, NOT_ON_DEVICE, STALE, DOWNLOADED } = CoreConstants;
  const order: CoreDownloadStatus[] = [NOT_ON_DEVICE, STALE, IN_PROGRESS, DOWNLOADED];
  return order.find((status) => statuses.includes(status)) ?? CoreConstants.NO_DOWNLOAD;
}
