import type { CoreDownloadableFile } from '@core/services/files.records';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import type { CoreCourseModuleRecord } from './course.records';
import type { CoreModulePlace } from './module-downloads.service';

/**
 * Makes one type of activity usable without a network. `single` says that the user downloads this module alone, not a
 * section or a course. A download goes on when the user changes accounts, so it hands its site id to all it calls.
 */
export interface CoreCourseModulePrefetchHandler extends CoreDelegateHandler {
  /** The `modname` of the modules that it serves. */
  readonly modName: string;
  /** The files are kept under this name and the module's id. */
  readonly component: string;
  /** Changes on the site that make a downloaded module stale. Each alternative stands for whole names. */
  readonly updatesNames: RegExp;
  getFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId?: string,
  ): Promise<CoreDownloadableFile[]>;
  prefetch(module: CoreCourseModuleRecord, courseId: number, single: boolean, siteId?: string): Promise<void>;
  /** Marks the site's stored answers about the activity as stale. */
  invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void>;
  /** Whether the site's list of changes tells all that matters. It does unless the handler says otherwise. */
  canUseCheckUpdates?(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<boolean>;
  /** For activities that are mainly files: stores them, and fails when one is missing. */
  download?(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<void>;
}

export function placeOf(
  { component }: CoreCourseModulePrefetchHandler,
  { id: moduleId }: CoreCourseModuleRecord,
  courseId: number,
  siteId: string,
): CoreModulePlace {
  return { siteId, courseId, component, moduleId };
}
