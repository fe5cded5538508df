/*
 * Places the index component of an external tool in the common frame for course modules. The frame
 * gets the component itself through `#index`, and what that reports by `dataRetrieved` goes to
 * `updateData`.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModLtiIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-lti-index',
  imports: [AddonModLtiIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-lti-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModLtiIndexPage extends CoreCourseIndexPageBase {}
