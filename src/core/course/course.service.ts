import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readStored, tryToStore } from '@platform/device-error';
import { COURSE_STATUS, type CoreCourseStatusRow } from './course-status.table';
import type {
  CoreCourseModuleCompletionStatus,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from './course.records';

/** A module with the ids of its course and its section. Activity pages take it as their `module`. */
export type CoreCourseModuleBasicInfo = SiteAnswer<'core_course_get_module'>;

const PREFIX = 'CoreCourse:';
const ICONS = 'assets/img/mod/';
/** The types of activities that have a picture. */
const TYPES = new Set(
  (
    'assign assignment book chat choice data database external-tool feedback file folder forum glossary ims imscp ' +
    'label lesson lti page quiz resource scorm survey url wiki workshop'
  ).split(' '),
);
const OTHER_TYPE = 'external-tool';

/** The contents of courses. A module id is always the course-module id, an instance id that of the activity itself. */
@Injectable({ providedIn: 'root' })
export class CoreCourseProvider {
  /** Event: activities of the course `courseId` may have been completed, or opened by that. */
  static readonly COMPLETION_CHANGED: CoreEventName<{ readonly courseId: number }> = 'completion_changed';

  private readonly sites = inject(CoreSitesProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCourseProvider');
  private readonly time = inject(CoreTimeUtilsProvider);

  constructor() {
    this.events.on(CoreFilepoolProvider.PACKAGES_CLEARED, ({ siteId }) => {
      this.forgetDownloads(siteId!).catch((error) => this.logger.warn('Courses still count as downloaded', error));
    });
    this.events.on(CoreEventsProvider.WORK_SENT, ({ courseid, siteId }) => {
      if (courseid) {
        this.renewCompletion(courseid, siteId).catch((error) => this.logger.warn('The progress is an old one', error));
      }
    });
  }

  /** With `preferCache` a stored answer will do, whatever its age. */
  async getSections(
    courseid: number,
    excludemodules = false,
    excludecontents = false,
    siteId?: string,
    preferCache = false,
  ): Promise<CoreCourseSectionRecord[]> {
    const site = await this.sites.getSite(siteId);
    const args = { courseid, excludemodules, excludecontents };
    const options = { cacheKey: sectionsKey(courseid), preferCache };
    return (await site.read('core_course_get_sections', args, options)).sections;
  }

  /**
   * All that the course page shows without a network, asked anew, with the `contents` of each module. One call serves
   * the downloads of all modules. Fails when the site is not reached.
   */
  async readForDownload(courseId: number, siteId?: string): Promise<CoreCourseSectionRecord[]> {
    const site = await this.sites.getSite(siteId);
    let sections: CoreCourseSectionRecord[] = [];
    await this.invalidateSections(courseId, siteId);
    await site.requireNewAnswers(async () => {
      [sections] = await Promise.all([
        this.getSections(courseId, false, false, siteId),
        this.getSections(courseId, false, true, siteId),
        this.getCompletionStatuses(courseId, siteId),
      ]);
    });
    await this.keepModules(courseId, sections, siteId);
    return sections;
  }

  /** Each module of these sections, which came with their contents, counts as read by itself. */
  async keepModules(courseId: number, sections: readonly CoreCourseSectionRecord[], siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    const answers = sections.flatMap((section) =>
      (section.modules ?? []).map((module) => {
        const args = { moduleid: module.id };
        return { args, cacheKey: moduleKey(args), answer: { ...module, course: courseId, section: section.id } };
      }),
    );
    await site.keepAnswers('core_course_get_module', answers);
  }

  invalidateSections(courseId: number, siteId?: string): Promise<void> {
    return this.invalidate(sectionsKey(courseId), siteId);
  }

  /** The modules of all sections in one list. */
  getSectionsModules(sections: readonly CoreCourseSectionRecord[]): CoreCourseModuleRecord[] {
    return sections.flatMap(({ modules = [] }) => modules);
  }

  /** How far the user is with each tracked activity, by module id. */
  async getCompletionStatuses(
    courseid: number,
    siteId?: string,
  ): Promise<ReadonlyMap<number, CoreCourseModuleCompletionStatus>> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: completionKey(courseid) };
    const { statuses } = await site.read('core_completion_get_statuses', { courseid }, options);
    const known = new Map<number, CoreCourseModuleCompletionStatus>();
    // Copies of thousands take their time.
    for (const status of statuses as CoreCourseModuleCompletionStatus[]) {
      status.courseId = courseid;
      known.set(status.cmid, status);
    }
    return known;
  }

  /** What depends on the completion goes too: the restrictions of other activities, and the progress of the course. */
  async invalidateCompletion(courseId: number, siteId?: string): Promise<void> {
    await settleAll([
      this.invalidate(completionKey(courseId), siteId),
      this.invalidateSections(courseId, siteId),
      this.courses.invalidateUserCourses(siteId),
    ]);
  }

  /**
   * The module with its `contents`. With `preferCache` a stored answer will do, whatever its age. Without a connection a
   * module that was never read by itself is taken from the sections of its course, when that is given, and does not name
   * its section.
   */
  async getModule(
    moduleId: number,
    courseId?: number,
    preferCache = false,
    siteId?: string,
  ): Promise<CoreCourseModuleRecord & { readonly section?: number }> {
    try {
      return await this.readModule({ moduleid: moduleId }, preferCache, siteId);
    } catch (error) {
      const sections =
        courseId && CoreError.isSilence(error)
          ? await this.getSections(courseId, false, true, siteId).catch(() => [])
          : [];
      const module = this.getSectionsModules(sections).find(({ id }) => id === moduleId);
      if (module) {
        return module;
      }
      throw error;
    }
  }

  /**
   * Fills the `contents` of the given record when there are none, as after a try without a connection. With `ignoreCache`
   * it asks the site anew.
   */
  async loadModuleContents(
    module: CoreCourseModuleRecord,
    courseId: number,
    ignoreCache = false,
    siteId?: string,
  ): Promise<void> {
    if (ignoreCache) {
      await this.invalidateModule(module.id, siteId);
    }
    if (ignoreCache || !module.contents?.length) {
      const { contents } = await this.getModule(module.id, courseId, false, siteId);
      module.contents = contents ?? module.contents ?? [];
    }
  }

  invalidateModule(moduleId: number, siteId?: string): Promise<void> {
    return this.invalidate(moduleKey({ moduleid: moduleId }), siteId);
  }

  getModuleBasicInfo(moduleId: number, siteId?: string): Promise<CoreCourseModuleBasicInfo> {
    return this.readModule({ moduleid: moduleId }, false, siteId);
  }

  /** For links that name an activity by its own id. It never gets another module, so a stored answer always serves. */
  getModuleBasicInfoByInstance(
    instanceId: number,
    modName: string,
    siteId?: string,
  ): Promise<CoreCourseModuleBasicInfo> {
    return this.readModule({ instance: instanceId, modname: modName }, true, siteId);
  }

  /** Address of the picture for a type of activity, such as "forum". */
  getModuleIconSrc(modName: string): string {
    return `${ICONS}${TYPES.has(modName) ? modName : OTHER_TYPE}.svg`;
  }

  /** Contains "core.mod_" when the type has no name in the app's texts. */
  translateModuleName(modName: string): string {
    return this.lang.instant(`core.mod_${modName}`);
  }

  /** To be called once the site knows that the user has seen the activity, which may have completed it. */
  async checkModuleCompletion(
    courseId: number,
    completion: CoreCourseModuleCompletionStatus | undefined,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    const mayHaveChanged = completion?.tracking === 2 && completion.state === 0;
    if (mayHaveChanged) {
      await this.renewCompletion(courseId, siteId);
    }
  }

  /** Has every page that shows the user's progress in the course read it anew. */
  async renewCompletion(courseId: number, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.invalidateCompletion(courseId, siteId);
    this.events.trigger(CoreCourseProvider.COMPLETION_CHANGED, { courseId }, siteId);
    // No page may show the course now. Without a network it then opens with what is complete, and what that has opened.
    void Promise.allSettled([
      this.getSections(courseId, false, true, siteId),
      this.getCompletionStatuses(courseId, siteId),
    ]);
  }

  /** Tells the site that the course was seen. */
  async logView(courseid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_course_log_view', { courseid });
  }

  async getCourseStatus(courseId: number, siteId?: string): Promise<CoreDownloadStatus> {
    return (await this.getStatusRow(courseId, siteId)).status;
  }

  /** The same for several courses, in their order. */
  async getCourseStatuses(courseIds: readonly number[], siteId?: string): Promise<readonly CoreDownloadStatus[]> {
    const site = await this.sites.getSite(siteId);
    const rows = await readStored(site.getDb().getAllRecords<CoreCourseStatusRow>(COURSE_STATUS.name), []);
    return courseIds.map((id) => rows.find((row) => row.id === id)?.status ?? CoreConstants.NOT_ON_DEVICE);
  }

  async setCourseStatus(courseId: number, status: CoreDownloadStatus, siteId?: string): Promise<void> {
    const before = await this.getStatusRow(courseId, siteId);
    const { downloadTime: previousDownloadTime } = before;
    // A download that a closed app left behind is nothing to go back to.
    const previousStatus = before.status === CoreConstants.IN_PROGRESS ? before.previousStatus : before.status;
    const downloadTime = status === CoreConstants.DOWNLOADED ? this.time.timestamp() : previousDownloadTime;
    const row = { id: courseId, status, previousStatus, downloadTime, previousDownloadTime };
    await this.storeStatus(row, siteId);
  }

  /** Takes back the download status of a course whose download was broken off. */
  async setCoursePreviousStatus(courseId: number, siteId?: string): Promise<void> {
    const row = await this.getStatusRow(courseId, siteId);
    await this.storeStatus({ ...row, status: row.previousStatus, downloadTime: row.previousDownloadTime }, siteId);
  }

  /** The files of all courses were deleted. */
  private async forgetDownloads(siteId: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    const rows = await site.getDb().getAllRecords<CoreCourseStatusRow>(COURSE_STATUS.name);
    for (const { id, status } of rows) {
      if (status !== CoreConstants.NOT_ON_DEVICE) {
        await this.setCourseStatus(id, CoreConstants.NOT_ON_DEVICE, siteId);
      }
    }
  }

  private async getStatusRow(id: number, siteId?: string): Promise<CoreCourseStatusRow> {
    const site = await this.sites.getSite(siteId);
    const [row] = await readStored(site.getDb().getRecords<CoreCourseStatusRow>(COURSE_STATUS.name, { id }), []);
    const status = CoreConstants.NOT_ON_DEVICE;
    return row ?? { id, status, previousStatus: status, downloadTime: 0, previousDownloadTime: 0 };
  }

  private async storeStatus(row: CoreCourseStatusRow, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await tryToStore(site.getDb().insertRecord(COURSE_STATUS.name, { ...row }));
    const change = { courseId: row.id, status: row.status };
    this.events.trigger(CoreEventsProvider.COURSE_STATUS_CHANGED, change, site.getId());
  }

  private async readModule(
    args: Parameters<typeof moduleKey>[0],
    preferCache: boolean,
    siteId?: string,
  ): Promise<CoreCourseModuleBasicInfo> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_course_get_module', args, { cacheKey: moduleKey(args), preferCache });
  }

  private async invalidate(key: string, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(key);
  }
}

function sectionsKey(courseId: number): string {
  return `${PREFIX}sections:${courseId}`;
}

function completionKey(courseId: number): string {
  return `${PREFIX}completion:${courseId}`;
}

function moduleKey(by: { moduleid: number } | { instance: number; modname: string }): string {
  return `${PREFIX}module:${'moduleid' in by ? by.moduleid : `${by.modname}:${by.instance}`}`;
}
