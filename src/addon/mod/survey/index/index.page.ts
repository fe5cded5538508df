/*
 * Wraps the survey's index component in the course module page, which receives that component as
 * its activity; data that it retrieves goes to updateData of the base class.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModSurveyIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-survey-index',
  imports: [AddonModSurveyIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-survey-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModSurveyIndexPage extends CoreCourseIndexPageBase {}
