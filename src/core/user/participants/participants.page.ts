import { Component, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreUserParticipantsComponent } from './participants';

/** The participants of a course, for links that lead to them. The course page has them in a tab. */
@Component({
  selector: 'page-core-user-participants',
  imports: [CorePageHeaderComponent, CoreTranslatePipe, CoreUserParticipantsComponent],
  template: `
    <core-page-header>{{ 'core.user.participants' | translate }}</core-page-header>
    <core-user-participants [courseId]="courseId()" />
  `,
})
export class CoreUserParticipantsPage {
  readonly courseId = input.required<number>();
}
