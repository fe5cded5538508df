import { Component } from '@angular/core';
import { CoreCourseIndexPageBase } from '@core/course/module-page';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonModForumIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-forum-index',
  imports: [AddonModForumIndexComponent, CoreFormatTextDirective, CorePageHeaderComponent],
  template: `
    <core-page-header><core-format-text singleLine="true" [text]="title()" /></core-page-header>
    <addon-mod-forum-index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
  `,
})
export class AddonModForumIndexPage extends CoreCourseIndexPageBase {}
