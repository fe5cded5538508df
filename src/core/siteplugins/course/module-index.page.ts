import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { CoreSitePluginsModuleIndexComponent } from './module-index';

@Component({
  selector: 'page-core-site-plugins-module-index',
  imports: [CoreCourseModulePageComponent, CoreSitePluginsModuleIndexComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <core-site-plugins-module-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class CoreSitePluginsModuleIndexPage extends CoreCourseIndexPageBase {}
