/*
 * Sets the workshop's index into the general page of a course module: module, course and group go
 * down to it, what it has read comes back through updateData(), and the page gets the index itself
 * as its activity.
 */
import { Component, input } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModWorkshopIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-workshop-index',
  imports: [AddonModWorkshopIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-workshop-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [group]="group()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModWorkshopIndexPage extends CoreCourseIndexPageBase {
  /** Whose submissions a teacher sees first; 0 for all participants. */
  readonly group = input(0);
}
