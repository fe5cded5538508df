import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModScormIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-scorm-index',
  imports: [AddonModScormIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-scorm-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModScormIndexPage extends CoreCourseIndexPageBase {}
