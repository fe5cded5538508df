/*
 * Shows a user's picture and name beside the name of a course. An effect reads both whenever an
 * input changes and puts each into its own signal, so that either can appear before the other or
 * without it.
 */
import { Component, effect, inject, input, signal } from '@angular/core';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile } from './user.records';
import { CoreUserProvider } from './user.service';

/** Says whose report it is, and of which course; that of the signed-in user when none is named. */
@Component({
  selector: 'core-user-in-course',
  imports: [CoreExternalContentDirective, CoreTranslatePipe],
  template: `
    <div class="core-group">
      <div class="core-row">
        @if (user(); as user) {
          <img
            core-external-content
            [src]="user.profileimageurl"
            [alt]="'core.pictureof' | translate: { $a: user.fullname }"
          />
        }
        <span class="core-row-text">
          <span>{{ user()?.fullname }}</span>
          <small>{{ courseName() }}</small>
        </span>
      </div>
    </div>
  `,
})
export class CoreUserInCourseComponent {
  readonly courseId = input.required<number>();
  readonly userId = input<number>();

  private readonly courses = inject(CoreCoursesProvider);
  /**
   * Read once, when the component is created.
   */
  private readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
  private readonly users = inject(CoreUserProvider);

  /**
   * Undefined until the profile has arrived; the template then leaves out the picture and shows an
   * empty name.
   */
  protected readonly user = signal<CoreUserProfile | undefined>(undefined);
  protected readonly courseName = signal('');

  constructor() {
    // The report is worth reading without the names, too.
    effect(() => {
      // Both inputs are read here, synchronously, because an effect tracks only the signals read
      // before it goes asynchronous. A missing user id, or 0, means the signed-in user.
      const [userId, courseId] = [this.userId() || this.ownId, this.courseId()];
      // The two reads run side by side and each swallows its own error, so a profile that cannot
      // be read does not hold back the course name.
      void this.users.getProfile(userId, courseId, true).then(
        (user) => this.user.set(user),
        () => undefined,
      );
      void this.readCourseName(courseId).then(
        (name) => this.courseName.set(name),
        () => undefined,
      );
    });
  }

  /** Whoever looks after a school is in none of its courses. */
  private async readCourseName(courseId: number): Promise<string> {
    // A failure here is treated like not being enrolled and leads to the second lookup. If that
    // fails too, the error reaches the caller, which ignores it.
    const enrolled = await this.courses.getUserCourse(courseId, true).catch(() => undefined);
    return (enrolled ?? (await this.courses.getCourse(courseId))).fullname;
  }
}
