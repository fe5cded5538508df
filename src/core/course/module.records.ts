import type { Signal } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreNavController, CoreNavOptions } from '@core/navigation/nav-controller';
import type { CoreDownloadStatus } from '@core/services/constants';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import type { CoreCourseModuleRecord } from './course.records';

/** Everything that course pages know of one type of activity. */
export interface CoreCourseModuleHandler extends CoreDelegateHandler {
  /** The `modname` of the modules that it serves. */
  readonly modName: string;
  getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData;
  /** Shows the activity inside another page, with the inputs `module` and `courseId`. Nothing for one without a page. */
  getMainComponent(course: CoreCourseRecord, module: CoreCourseModuleRecord): CoreComponentLoader | undefined;
  /** False when the main component brings its own pull-to-refresh. */
  displayRefresherInSingleActivity?(): boolean;
}

/** A module's row on a course page. */
export interface CoreCourseModuleDisplayData {
  /** Address of a picture; empty for none. */
  readonly icon: Signal<string>;
  readonly title: string;
  /** The title is site HTML. */
  readonly isMarkup?: true;
  readonly class: string;
  readonly showDownloadButton?: boolean;
  readonly buttons?: readonly CoreCourseModuleDisplayButton[];
  /** Whether a spinner stands in place of the buttons. */
  readonly spinner?: Signal<boolean>;
  /** Without it the row cannot be tapped. */
  action?(
    event: Event | undefined,
    navCtrl: CoreNavController,
    module: CoreCourseModuleRecord,
    courseId: number,
    options?: CoreNavOptions,
  ): void | Promise<void>;
  /** The row tells each download status that it learns. */
  updateStatus?(status: CoreDownloadStatus): void;
}

export interface CoreCourseModuleDisplayButton {
  readonly icon: string;
  /** Translation key. */
  readonly label: string;
  readonly hidden?: Signal<boolean>;
  action(
    event: Event,
    navCtrl: CoreNavController,
    module: CoreCourseModuleRecord,
    courseId: number,
  ): void | Promise<void>;
}
