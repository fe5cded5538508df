/*
 * Sets the choice component into the common module page, which receives it through the template
 * reference `index`. Data that the component retrieves goes to updateData of the base class.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModChoiceIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-choice-index',
  imports: [AddonModChoiceIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-choice-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModChoiceIndexPage extends CoreCourseIndexPageBase {}
