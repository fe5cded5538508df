import type { SiteAnswer } from '@contract/functions';
import type {
  CoreCourseModuleCompletionStatus,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from './course.records';

/** A module with the ids of its course and its section. Activity pages take it as their `module`. */
export type CoreCourseModuleBasicInfo = SiteAnswer<'core_course_get_module'>;

/** The contents of courses. A module id is always the course-module id, an instance id that of the activity itself. */
export abstract class CoreCourseProvider {
  abstract getSections(
    courseId: number,
    excludeModules?: boolean,
    excludeContents?: boolean,
    siteId?: string,
  ): Promise<CoreCourseSectionRecord[]>;

  abstract invalidateSections(courseId: number, siteId?: string): Promise<void>;

  /** The modules of all sections in one list. */
  abstract getSectionsModules(sections: readonly CoreCourseSectionRecord[]): CoreCourseModuleRecord[];

  /** The module with its `contents`. With `preferCache` a stored answer will do, whatever its age. */
  abstract getModule(
    moduleId: number,
    courseId?: number,
    sectionId?: number,
    preferCache?: boolean,
    siteId?: string,
  ): Promise<CoreCourseModuleRecord>;

  /** Fills the `contents` of the given record when they are missing, and with `ignoreCache` in any case. */
  abstract loadModuleContents(
    module: CoreCourseModuleRecord,
    courseId: number,
    sectionId?: number,
    preferCache?: boolean,
    ignoreCache?: boolean,
    siteId?: string,
  ): Promise<void>;

  abstract getModuleBasicInfo(moduleId: number, siteId?: string): Promise<CoreCourseModuleBasicInfo>;

  abstract getModuleBasicInfoByInstance(
    instanceId: number,
    modName: string,
    siteId?: string,
  ): Promise<CoreCourseModuleBasicInfo>;

  /** Address of the picture for a type of activity, such as "forum". */
  abstract getModuleIconSrc(modName: string): string;

  /** Contains "core.mod_" when the type has no name in the app's texts. */
  abstract translateModuleName(modName: string): string;

  /** To be called once the site knows that the user has seen the activity, which may have completed it. */
  abstract checkModuleCompletion(
    courseId: number,
    completion: CoreCourseModuleCompletionStatus | undefined,
    siteId?: string,
  ): void;

  /** Tells the site that the course was seen. */
  abstract logView(courseId: number, siteId?: string): Promise<void>;

  /** Takes back the download status of a course whose download was broken off. */
  abstract setCoursePreviousStatus(courseId: number, siteId?: string): Promise<void>;
}
