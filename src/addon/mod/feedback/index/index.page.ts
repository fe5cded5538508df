/*
 * Wraps the feedback component in the common page of a course module. The route's inputs go down
 * to the component, and the record it has read comes back through `dataRetrieved`, from which
 * `updateData` of the base class works.
 */
import { Component, input } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import type { AddonModFeedbackTab } from '../feedback.records';
import { AddonModFeedbackIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-feedback-index',
  imports: [AddonModFeedbackIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-feedback-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [group]="group()"
        [tab]="tab()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModFeedbackIndexPage extends CoreCourseIndexPageBase {
  /**
   * The default 0 stands for all participants.
   */
  readonly group = input(0);
  readonly tab = input<AddonModFeedbackTab>('overview');
}
