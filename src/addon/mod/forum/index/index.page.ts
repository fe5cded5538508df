import { Component, input, linkedSignal } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonModForumIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-forum-index',
  imports: [AddonModForumIndexComponent, CoreFormatTextDirective, CorePageHeaderComponent],
  template: `
    <core-page-header><core-format-text singleLine="true" [text]="title()" /></core-page-header>
    <addon-mod-forum-index
      [module]="module()"
      [courseId]="courseId()"
      (dataRetrieved)="title.set($event.name || title())"
    />
  `,
})
export class AddonModForumIndexPage {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();

  protected readonly title = linkedSignal(() => this.module().name);
}
