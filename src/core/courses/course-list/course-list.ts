import { Component, computed, input, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { action } from '@core/services/action';
import { CoreCoursesCourseListItemComponent } from '../course-list-item/course-list-item';

/** How many rows are drawn at a time. A site can have thousands of courses. */
const PORTION = 50;

/** Courses of the site in a list. */
@Component({
  selector: 'core-courses-course-list',
  imports: [CoreCoursesCourseListItemComponent, CoreLoadMoreComponent],
  template: `
    <ul class="core-group">
      @for (course of shown(); track course.id) {
        <li><core-courses-course-list-item [course]="course" /></li>
      }
    </ul>
    @if (shown().length < courses().length) {
      <core-load-more [load]="showMore" />
    }
  `,
})
export class CoreCoursesCourseListComponent {
  readonly courses = input.required<readonly OfferedCourse[]>();

  private readonly limit = signal(PORTION);

  protected readonly shown = computed(() => this.courses().slice(0, this.limit()));

  protected readonly showMore = action(async () => {
    this.limit.update((limit) => limit + PORTION);
    // The end of the list is looked for once the rows are there.
    await new Promise(requestAnimationFrame);
  });
}
