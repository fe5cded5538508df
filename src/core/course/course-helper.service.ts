import type { SiteFile } from '@contract/common';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from './course.records';
import type { CoreDownloadStatus } from './prefetch.records';

/** What a download button shows. */
export interface CoreStatusIconAndTitle {
  /** "spinner" while a download runs. */
  readonly icon: string;
  /** Translation key. */
  readonly title: string;
}

export interface CorePrefetchProgress {
  /** How many are done. */
  readonly count: number;
  readonly total: number;
}

/** Opens activities, and downloads sections and whole courses. */
export abstract class CoreCourseHelperProvider {
  /** Gives each module its row, `handlerData`. Answers whether any section has something to show. */
  abstract addHandlerDataForModules(sections: readonly CoreCourseSectionRecord[], courseId: number): boolean;

  abstract sectionHasContent(section: CoreCourseSectionRecord): boolean;

  /** Opens the activity in that site, whichever is current. Looks the course up when it is not given. */
  abstract navigateToModule(moduleId: number, siteId: string, courseId?: number): Promise<void>;

  /** Opens the activity on the given stack. */
  abstract openModule(navCtrl: CoreNavController, module: CoreCourseModuleRecord, courseId: number): Promise<void>;

  /** `instanceId` is the id of the activity itself. */
  abstract getModuleCourseIdByInstance(instanceId: number, modName: string, siteId?: string): Promise<number>;

  /** Fetches the module's files when needed, and hands the first one to the device. */
  abstract downloadModuleAndOpenFile(
    module: CoreCourseModuleRecord,
    courseId: number,
    component: string,
    componentId: number,
    files: readonly SiteFile[],
    siteId?: string,
  ): Promise<void>;

  /** The same for a file that a page shows itself: `path` is an address that it can load. */
  abstract downloadModuleWithMainFileIfNeeded(
    module: CoreCourseModuleRecord,
    courseId: number,
    component: string,
    componentId: number,
    files: readonly SiteFile[],
    siteId?: string,
  ): Promise<{ path: string }>;

  abstract getCourseStatusIconAndTitleFromStatus(status: CoreDownloadStatus): CoreStatusIconAndTitle;

  abstract getCourseStatusIconAndTitle(courseId: number, siteId?: string): Promise<CoreStatusIconAndTitle>;

  /** One status that stands for all the courses. */
  abstract determineCoursesStatus(courses: readonly CoreCourseRecord[], siteId?: string): Promise<CoreDownloadStatus>;

  /** The running download of the course; nothing when there is none. */
  abstract getCourseDownloadPromise(courseId: number, siteId?: string): Promise<void> | undefined;

  /** Asks the user first. Joins a download that runs already, and reads the sections when they are not given. */
  abstract prefetchCourse(
    course: CoreCourseRecord,
    sections?: readonly CoreCourseSectionRecord[],
    siteId?: string,
  ): Promise<void>;

  /** Asks the user once for all. Fails with the first failure. */
  abstract confirmAndPrefetchCourses(
    courses: readonly CoreCourseRecord[],
    onProgress?: (progress: CorePrefetchProgress) => void,
    siteId?: string,
  ): Promise<void>;

  /** One status that stands for all modules of the section. */
  abstract getSectionStatus(
    section: CoreCourseSectionRecord,
    courseId: number,
    siteId?: string,
  ): Promise<CoreDownloadStatus>;

  abstract prefetchSection(
    section: CoreCourseSectionRecord,
    courseId: number,
    onProgress?: (progress: CorePrefetchProgress) => void,
    siteId?: string,
  ): Promise<void>;
}
