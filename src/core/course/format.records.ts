import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import type { CoreCourseSectionRecord } from './course.records';

/** Shows the courses of one format its own way. What it leaves out follows the usual course page. */
export interface CoreCourseFormatHandler extends CoreDelegateHandler {
  /** The `format` of the courses that it serves. */
  readonly format: string;

  /** Each takes the place of one block of the course page. */
  readonly courseFormatComponent?: CoreComponentLoader;
  readonly courseSummaryComponent?: CoreComponentLoader;
  readonly sectionSelectorComponent?: CoreComponentLoader;
  readonly singleSectionComponent?: CoreComponentLoader;
  readonly allSectionsComponent?: CoreComponentLoader;

  openCourse?(navCtrl: CoreNavController, course: CoreCourseRecord): Promise<void>;
  displayRefresher?(course: CoreCourseRecord, sections: readonly CoreCourseSectionRecord[]): boolean;
  displayEnableDownload?(course: CoreCourseRecord): boolean;
  displaySectionSelector?(course: CoreCourseRecord): boolean;
  /** Whether all sections can be shown at once. */
  canViewAllSections?(course: CoreCourseRecord): boolean;
  /** The section to show when none is asked for. */
  getCurrentSection?(course: CoreCourseRecord, sections: readonly CoreCourseSectionRecord[]): CoreCourseSectionRecord;
}
