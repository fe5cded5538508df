import { Injectable } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDelegateBase } from '@core/sites/delegate-base';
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

/** Every site has them, and they open in the usual way. */
const USUAL_FORMATS = new Set(['topics', 'weeks']);

/** How courses open and look. Where a format has no way of its own the usual one holds. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatDelegate extends CoreDelegateBase<CoreCourseFormatHandler> {
  constructor() {
    super('CoreCourseFormatDelegate');
  }

  /** The one way into a course, for every list, card and link. */
  async openCourse(navCtrl: CoreNavController, course: CoreCourseRecord): Promise<void> {
    // The page itself waits for what the site brings.
    await (USUAL_FORMATS.has(course.format ?? '') ? this.whenOwnLoaded() : this.whenLoaded());
    const handler = this.handlerOf(course);
    await (handler?.openCourse
      ? handler.openCourse(navCtrl, course)
      : navCtrl.push('CoreCourseSectionPage', { course }));
  }

  /** The blocks of the course page that the format replaces. */
  getComponents(course: CoreCourseRecord): CoreCourseFormatComponents {
    return this.handlerOf(course) ?? {};
  }

  displayRefresher(course: CoreCourseRecord, sections: readonly CoreCourseSectionRecord[]): boolean {
    return this.handlerOf(course)?.displayRefresher?.(course, sections) ?? true;
  }

  /** Whether the user can switch on the download buttons of sections and modules. */
  displayEnableDownload(course: CoreCourseRecord): boolean {
    return this.handlerOf(course)?.displayEnableDownload?.(course) ?? true;
  }

  displaySectionSelector(course: CoreCourseRecord): boolean {
    return this.handlerOf(course)?.displaySectionSelector?.(course) ?? true;
  }

  /** Whether all sections can be shown at once. */
  canViewAllSections(course: CoreCourseRecord): boolean {
    return this.handlerOf(course)?.canViewAllSections?.(course) ?? true;
  }

  /** The section to show when none is asked for; nothing for all of them, or when there is none. */
  getCurrentSection(
    course: CoreCourseRecord,
    sections: readonly CoreCourseSectionRecord[],
  ): CoreCourseSectionRecord | undefined {
    const handler = this.handlerOf(course);
    if (handler?.getCurrentSection) {
      return handler.getCurrentSection(course, sections);
    }
    return this.canViewAllSections(course) ? undefined : sections.find(({ hasContent }) => hasContent);
  }

  private handlerOf({ format }: CoreCourseRecord): CoreCourseFormatHandler | undefined {
    return [...this.enabledHandlers().values()].find((handler) => handler.format === format);
  }
}
