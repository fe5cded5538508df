import { inject } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from '@core/course/options.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { AddonNotesProvider } from './notes.service';

/** The notes as a tab of the course page, for those who may read them. */
export class AddonNotesCourseOptionHandler implements CoreCourseOptionsHandler {
  readonly name = 'AddonNotes';
  readonly priority = 150;

  private readonly notes = inject(AddonNotesProvider);

  isEnabled(): Promise<boolean> {
    return this.notes.isPluginEnabled();
  }

  isEnabledForCourse(_courseId: number, navOptions?: CourseOptions): boolean {
    return navOptions?.['notes'] ?? false;
  }

  getDisplayData({ id }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      title: 'addon.notes.notes',
      class: 'addon-notes-course-handler',
      component: () => import('./list/list').then((m) => m.AddonNotesListComponent),
      componentData: { courseId: id },
    };
  }
}
