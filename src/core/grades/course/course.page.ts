import { Component, inject, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserInCourseComponent } from '@core/user/user-in-course';
import { CoreGradesCourseComponent } from './course';

/** The grades of a user in a course; those of the signed-in user when none is named. */
@Component({
  selector: 'page-core-grades-course',
  imports: [CoreGradesCourseComponent, CorePageHeaderComponent, CoreTranslatePipe, CoreUserInCourseComponent],
  template: `
    <core-page-header>{{ 'core.grades.grades' | translate }}</core-page-header>
    <core-grades-course [courseId]="courseId()" [userId]="userId() || ownId">
      <core-user-in-course [courseId]="courseId()" [userId]="userId()" />
    </core-grades-course>
  `,
})
export class CoreGradesCoursePage {
  readonly courseId = input.required<number>();
  readonly userId = input<number>();

  protected readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
}
