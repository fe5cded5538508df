import { Component, input, linkedSignal } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModFolderIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-folder-index',
  imports: [AddonModFolderIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-folder-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [path]="path()"
        (dataRetrieved)="title.set(path() ? title() : $event.name || title())"
      />
    </core-course-module-page>
  `,
})
export class AddonModFolderIndexPage {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();
  /** Of a level below the top one. Its `module` has the name of that level. */
  readonly path = input<string>();

  protected readonly title = linkedSignal(() => this.module().name);
}
