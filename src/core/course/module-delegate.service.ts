import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreDelegateBase } from '@core/services/delegate-base';
import type { CoreCourseModuleRecord } from './course.records';
import type { CoreCourseModuleDisplayData, CoreCourseModuleHandler } from './module.records';

/** The types of activities. A module whose type nobody serves gets a row and a page that say so. */
export abstract class CoreCourseModuleDelegate extends CoreDelegateBase<CoreCourseModuleHandler> {
  abstract displayDataFor(
    module: CoreCourseModuleRecord,
    courseId: number,
    sectionId: number,
  ): CoreCourseModuleDisplayData;

  /** Nothing for a type without a page, such as a label. */
  abstract mainComponentFor(course: CoreCourseRecord, module: CoreCourseModuleRecord): CoreComponentLoader | undefined;

  /** Whether a page that holds nothing but this activity brings the pull-to-refresh. */
  abstract showsRefresherInSingleActivity(module: CoreCourseModuleRecord): boolean;

  /** Whether the app knows the type at all, even if the current site does not enable it. */
  abstract handlerForType(modName: string): boolean;

  /** Whether the current site keeps the type out of the app. */
  abstract isTypeDisabledInSite(modName: string): boolean;
}
