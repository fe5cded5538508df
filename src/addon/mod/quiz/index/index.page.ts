import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModQuizIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-quiz-index',
  imports: [AddonModQuizIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-quiz-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModQuizIndexPage extends CoreCourseIndexPageBase {}
