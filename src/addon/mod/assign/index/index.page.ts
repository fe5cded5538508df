/*
 * Places the assignment component inside the course module page: the template hands the component
 * to that frame as `activity`, and what it emits through `dataRetrieved` goes to the inherited
 * `updateData`.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModAssignIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-assign-index',
  imports: [AddonModAssignIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-assign-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModAssignIndexPage extends CoreCourseIndexPageBase {}
