/*
 * Shows a forum as a page of its own: the base class supplies module, course and title, and the
 * forum component hands its data back through updateData().
 */
import { Component } from '@angular/core';
import { CoreCourseIndexPageBase } from '@core/course/module-page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonModForumIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-forum-index',
  imports: [AddonModForumIndexComponent, CorePageHeaderComponent],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <addon-mod-forum-index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
  `,
})
export class AddonModForumIndexPage extends CoreCourseIndexPageBase {}
