import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModResourceIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-resource-index',
  imports: [AddonModResourceIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index" [refreshable]="index.mode() === 'external'">
      <addon-mod-resource-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModResourceIndexPage extends CoreCourseIndexPageBase {}
