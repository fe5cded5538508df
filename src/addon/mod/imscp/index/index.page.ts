/*
 * Puts the imscp index component into the shared page of a course module. The page hands it module
 * and course, takes it as its activity and gets dataRetrieved back through updateData.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModImscpIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-imscp-index',
  imports: [AddonModImscpIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index" [refreshable]="false">
      <addon-mod-imscp-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModImscpIndexPage extends CoreCourseIndexPageBase {}
