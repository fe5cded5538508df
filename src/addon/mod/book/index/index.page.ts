/*
 * Wraps the book's index in the common module page: module and course id go down to the index, its
 * data comes back through `updateData`, and the frame gets the index as its activity.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModBookIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-book-index',
  imports: [AddonModBookIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-book-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModBookIndexPage extends CoreCourseIndexPageBase {}
