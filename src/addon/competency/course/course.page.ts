/*
 * Puts a page header above the course component and hands it both ids unchanged; loading and
 * refreshing happen in there. A userId that is left out arrives there as undefined, which that
 * component takes for the signed-in user.
 */
import { Component, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonCompetencyCourseComponent } from './course';

/** The competencies of a course; those of the signed-in user when none is named. */
@Component({
  selector: 'page-addon-competency-coursecompetencies',
  imports: [AddonCompetencyCourseComponent, CorePageHeaderComponent, CoreTranslatePipe],
  template: `
    <core-page-header>{{ 'addon.competency.coursecompetencies' | translate }}</core-page-header>
    <addon-competency-course [courseId]="courseId()" [userId]="userId()" />
  `,
})
export class AddonCompetencyCourseCompetenciesPage {
  readonly courseId = input.required<number>();
  readonly userId = input<number>();
}
