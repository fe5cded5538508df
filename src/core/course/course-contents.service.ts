import { Injectable, inject } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreMarkup } from '@core/directives/markup.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreCourseHelperProvider } from './course-helper.service';
import type {
  CoreCourseModuleCompletionStatus,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreCourseOptionsDelegate } from './options-delegate.service';

/** The sections of a course, ready to be shown: with names, rows, and how far the user is. */
@Injectable({ providedIn: 'root' })
export class CoreCourseContents {
  private readonly course = inject(CoreCourseProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly markup = inject(CoreMarkup);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  async read(courseId: number): Promise<readonly CoreCourseSectionRecord[]> {
    const [sections, statuses] = await Promise.all([
      this.course.getSections(courseId, false, true),
      // A course without them is a course all the same.
      this.course.getCompletionStatuses(courseId).catch(() => new Map<number, CoreCourseModuleCompletionStatus>()),
      this.markup.prepare(),
    ]);
    await this.helper.addHandlerDataForModules(sections, courseId);
    for (const section of sections) {
      section.formattedName = this.textUtils.cleanTags(section.name);
      section.hasContent = this.helper.sectionHasContent(section);
      for (const module of section.modules ?? []) {
        module.completionstatus = statuses.get(module.id);
      }
    }
    return sections;
  }

  /** What is complete may have opened something else, so a course with restrictions is read anew. */
  async updateCompletion(
    courseId: number,
    sections: readonly CoreCourseSectionRecord[],
  ): Promise<readonly CoreCourseSectionRecord[]> {
    const isRestricted = sections.some(
      ({ availabilityinfo, modules }) => availabilityinfo || modules?.some((module) => module.availabilityinfo),
    );
    return isRestricted
      ? this.read(courseId)
      : withCompletion(sections, await this.course.getCompletionStatuses(courseId));
  }
}

/** What a course page shows first. Its tabs, which show with it, ask the site, too: the page finds their answers. */
export function readCourseContents(params: CorePageParams): Promise<readonly CoreCourseSectionRecord[]> {
  const course = params['course'] as CoreCourseRecord;
  // Links know only its id, and the tabs want more.
  if (course.navOptions) {
    void inject(CoreCourseOptionsDelegate)
      .getHandlersForCourse(course)
      .catch(() => undefined);
  }
  return inject(CoreCourseContents).read(course.id);
}

/** Only what has changed becomes a new record, so that only its row is drawn again. */
function withCompletion(
  sections: readonly CoreCourseSectionRecord[],
  statuses: ReadonlyMap<number, CoreCourseModuleCompletionStatus>,
): readonly CoreCourseSectionRecord[] {
  return sections.map((section) => ({
    ...section,
    modules: section.modules?.map((module) => {
      const status = statuses.get(module.id);
      const { state, overrideby } = module.completionstatus ?? {};
      const isSame = status?.state === state && status?.overrideby === overrideby;
      return isSame ? module : copyWith(module, { completionstatus: status });
    }),
  }));
}

/** With what the module inherits. */
function copyWith(module: CoreCourseModuleRecord, changes: Partial<CoreCourseModuleRecord>): CoreCourseModuleRecord {
  return Object.assign(Object.create(Object.getPrototypeOf(module)), module, changes);
}
