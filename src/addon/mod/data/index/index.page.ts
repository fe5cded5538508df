/*
 * Puts the entries of a database into the frame of a course module page. What the index emits goes
 * to updateData, and the frame gets the index itself as its activity.
 */
import { Component, input } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModDataIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-data-index',
  imports: [AddonModDataIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-data-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [group]="group()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModDataIndexPage extends CoreCourseIndexPageBase {
  /**
   * The index takes the first group when none has this id.
   */
  readonly group = input(0);
}
