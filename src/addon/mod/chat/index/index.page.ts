/*
 * Puts the chat's index component into the common frame of a course module page, which gets the
 * component as its activity, while data the component retrieves goes back through `updateData`.
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModChatIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-chat-index',
  imports: [AddonModChatIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-chat-index #index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
    </core-course-module-page>
  `,
})
export class AddonModChatIndexPage extends CoreCourseIndexPageBase {}
