import { Component, input, linkedSignal } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModChatIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-chat-index',
  imports: [AddonModChatIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-chat-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        (dataRetrieved)="title.set($event.name || title())"
      />
    </core-course-module-page>
  `,
})
export class AddonModChatIndexPage {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();

  protected readonly title = linkedSignal(() => this.module().name);
}
