/*
 * Puts the index component of a lesson into the shared page of a course module. Besides module and
 * course it passes on two inputs of its own, group and action, which stay undefined when they are
 * not given.
 */
import { Component, input } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModLessonIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-lesson-index',
  imports: [AddonModLessonIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-lesson-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [group]="group()"
        [action]="action()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModLessonIndexPage extends CoreCourseIndexPageBase {
  readonly group = input<number>();
  readonly action = input<string>();
}
