import { CoreDelegateBase } from '@core/services/delegate-base';
import type { CoreCourseModuleRecord } from './course.records';
import type { CoreCourseModulePrefetchHandler, CoreDownloadStatus } from './prefetch.records';

/** Data of `MODULE_STATUS_CHANGED`. */
export interface CoreModuleStatusChange {
  readonly moduleId: number;
  /** The handler's, under which the files are kept. */
  readonly component: string;
  readonly status: CoreDownloadStatus;
}

/** Downloads activities, and knows which are on the device. Sizes are in bytes. */
export abstract class CoreCourseModulePrefetchDelegate extends CoreDelegateBase<CoreCourseModulePrefetchHandler> {
  /** Event of the site that holds the download. */
  static readonly MODULE_STATUS_CHANGED = 'module_status_changed';

  abstract getModuleStatus(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId?: string,
  ): Promise<CoreDownloadStatus>;

  /** The next status and contents of these modules come from the site. */
  abstract invalidateModules(
    modules: readonly CoreCourseModuleRecord[],
    courseId: number,
    siteId?: string,
  ): Promise<void>;

  /**
   * @param single whether the user downloads this module alone, not a section or a course
   * @param refresh fetches again what is on the device already
   */
  abstract prefetchModule(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    refresh?: boolean,
    siteId?: string,
  ): Promise<void>;

  /** What a download would fetch. */
  abstract getDownloadSize(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId?: string,
  ): Promise<number>;

  /** What the module takes on the device. */
  abstract getStoredSize(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<number>;

  abstract removeModuleFiles(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<void>;
}
