/*
 * Draws the cards of the first rows and lets a helper at the end raise the number until the whole
 * list is there.
 */
import { Component, input, signal } from '@angular/core';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import type { CoreEnrolledCourseRecord } from '../courses.records';
import { CoreCoursesCourseProgressComponent } from './course-progress';

/** The cards of the user's courses. Those below the screen come after the page shows. */
@Component({
  selector: 'core-courses-courses-progress',
  imports: [CoreCoursesCourseProgressComponent, CoreMoreRowsComponent],
  template: `
    <div class="core-cards">
      @for (course of courses().slice(0, rows()); track course.id) {
        <core-courses-course-progress class="core-courseoverview" [course]="course" />
      }
    </div>
    @if (rows() < courses().length) {
      <core-more-rows [(rows)]="rows" />
    }
  `,
})
export class CoreCoursesCoursesProgressComponent {
  readonly courses = input.required<readonly CoreEnrolledCourseRecord[]>();

  /**
   * Bound both ways to the helper, which writes the new count here; the slice then grows by
   * itself. Once the count reaches the length of the list, the helper is removed.
   */
  protected readonly rows = signal(FIRST_ROWS);
}
