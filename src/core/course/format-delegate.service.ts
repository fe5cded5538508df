import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDelegateBase } from '@core/services/delegate-base';
import type { CoreCourseSectionRecord } from './course.records';
import type { CoreCourseFormatHandler } from './format.records';

export type CoreCourseFormatComponents = Pick<
  CoreCourseFormatHandler,
  | 'courseFormatComponent'
  | 'courseSummaryComponent'
  | 'sectionSelectorComponent'
  | 'singleSectionComponent'
  | 'allSectionsComponent'
>;

/** How courses open and look. Where a format has no way of its own the usual one holds. */
export abstract class CoreCourseFormatDelegate extends CoreDelegateBase<CoreCourseFormatHandler> {
  /** The one way into a course, for every list, card and link. */
  abstract openCourse(navCtrl: CoreNavController, course: CoreCourseRecord): Promise<void>;

  /** The blocks of the course page that the format replaces. */
  abstract getComponents(course: CoreCourseRecord): CoreCourseFormatComponents;

  abstract displayRefresher(course: CoreCourseRecord, sections: readonly CoreCourseSectionRecord[]): boolean;

  /** Whether the user can switch on the download buttons of sections and modules. */
  abstract displayEnableDownload(course: CoreCourseRecord): boolean;

  abstract displaySectionSelector(course: CoreCourseRecord): boolean;

  /** Whether all sections can be shown at once. */
  abstract canViewAllSections(course: CoreCourseRecord): boolean;

  /** The section to show when none is asked for. */
  abstract getCurrentSection(
    course: CoreCourseRecord,
    sections: readonly CoreCourseSectionRecord[],
  ): Promise<CoreCourseSectionRecord>;
}
