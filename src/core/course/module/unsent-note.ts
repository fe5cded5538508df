import { Component, input } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreWaitingNoteComponent } from '@core/components/unsent-work/waiting-note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreCourseActivityIndexBase } from '../activity-index-base';

/** Tells that work of this activity waits on the device: for the site, or for its user. */
@Component({
  selector: 'core-course-unsent-note',
  imports: [CoreNoteComponent, CoreRefusedWorkComponent, CoreTranslatePipe, CoreWaitingNoteComponent],
  template: `
    @if (activity().hasOffline()) {
      <core-waiting-note [item]="activity().waitingItem()" [text]="waiting()" />
    }
    @if (activity().hasBegun()) {
      <core-note kind="warning">{{ 'core.begun' | translate }}</core-note>
    }
    @for (work of activity().refusedWork(); track work.key) {
      <core-refused-work [work]="work" [newer]="newer().get(work.key)" (settled)="activity().workSettled()" />
    }
  `,
})
export class CoreCourseUnsentNoteComponent {
  readonly activity = input.required<CoreCourseActivityIndexBase>();
  /** Translation key of what the user hears of work that waits. */
  readonly waiting = input('core.hasdatatosync');
  /** The newer versions, as HTML, by the keys of the refused work, where the screen does not show them by itself. */
  readonly newer = input<ReadonlyMap<string, string>>(new Map());
}
