/*
 * Draws one course as a button and sends the click either into the course or to its preview,
 * depending on whether the user is enrolled. That answer is fetched in the background when the
 * course is set and again when the user's courses change, and is kept in a signal that both the
 * template and the click use. A click that comes before the answer waits for it behind a loading
 * modal.
 */
import { Component, DestroyRef, computed, effect, inject, input, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreIconComponent } from '@core/components/icon';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCoursesProvider } from '../courses.service';
import { CoreEnrolledCourses } from '../enrolled-courses.service';

interface EnrolmentSign {
  /** Translation key. */
  readonly name: string;
  readonly icon: string;
}

/**
 * Keyed by enrolment method. A method without an entry here gets no icon in the row.
 */
const SIGNS: Readonly<Record<string, EnrolmentSign>> = {
  self: { name: 'core.courses.canjoin', icon: 'unlock' },
  guest: { name: 'core.courses.allowguests', icon: 'person' },
  paypal: { name: 'core.courses.paymentrequired', icon: 'cash' },
};

/** The row of any course of the site, with the ways into it for those who are not enrolled. */
@Component({
  selector: 'core-courses-course-list-item',
  imports: [CoreIconComponent, CoreTranslatePipe],
  template: `
    <button
      type="button"
      class="core-row"
      [title]="course().fullname"
      [disabled]="course().visible === 0"
      (click)="openCourse()"
    >
      <core-icon name="fa-graduation-cap" />
      <span class="core-row-text">{{ course().fullname }}</span>
      @if (isEnrolled() === false) {
        @for (sign of enrollment(); track sign.name) {
          <core-icon class="sign" role="img" [name]="sign.icon" [attr.aria-label]="sign.name | translate" />
        }
      }
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      min-width: 0;
    }
    button:disabled {
      color: var(--ink-soft);
      cursor: default;
    }
    .sign {
      font-size: var(--icon-small);
    }
  `,
})
export class CoreCoursesCourseListItemComponent {
  readonly course = input.required<OfferedCourse>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly formats = inject(CoreCourseFormatDelegate);
  private readonly navCtrl = inject(CoreNavController);
  private readonly enrolledCourses = inject(CoreEnrolledCourses);

  /**
   * Undefined means that the answer is not there yet. The template compares with false, so the
   * signs don't flash up for a course that may turn out to be the user's own.
   */
  protected readonly isEnrolled = signal<boolean | undefined>(undefined);
  /**
   * Two instances of the same method give one sign: ['self', 'manual', 'self'] becomes the self
   * sign twice, with nothing for 'manual', and the Set reduces it to one. This works because both
   * lookups return the same object, and it keeps the names unique for the template's track.
   */
  protected readonly enrollment = computed(() => {
    const signs = this.course().enrollmentmethods.flatMap((method) => SIGNS[method] ?? []);
    return [...new Set(signs)];
  });

  /**
   * The id is read synchronously inside the effect, which makes the effect run again when the
   * input changes. The event covers the other case, where the record stays but the enrolment
   * changes. The observer is removed with the row, or it would go on checking for rows that are
   * gone.
   */
  constructor() {
    // A list that is read anew has new records.
    effect(() => void this.checkEnrolment(this.course().id));
    const observer = inject(CoreEventsProvider).on(
      CoreCoursesProvider.EVENT_MY_COURSES_UPDATED,
      () => void this.checkEnrolment(this.course().id),
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  protected readonly openCourse = action(async () => {
    // Held for the whole action, so that the course that was clicked opens even if the input
    // changes during the wait. The ?? below waits on undefined alone; a known false goes straight
    // to the preview.
    const course = this.course();
    await ((this.isEnrolled() ?? (await this.waitForEnrolment(course.id)))
      ? this.formats.openCourse(this.navCtrl, course)
      : this.navCtrl.push('CoreCoursesCoursePreviewPage', { course }));
  });

  private async checkEnrolment(courseId: number): Promise<void> {
    this.isEnrolled.set(await this.enrolledCourses.has(courseId));
  }

  /** The site may be slow to say it. */
  private async waitForEnrolment(courseId: number): Promise<boolean> {
    // The answer goes back to the click and is not written to the signal, which checkEnrolment
    // fills.
    const loading = this.domUtils.showModalLoading();
    const isEnrolled = await this.enrolledCourses.has(courseId);
    loading.dismiss();
    return isEnrolled;
  }
}
