import { Component, input } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreCourseActivityIndexBase } from '../activity-index-base';

/** Tells that work of this activity waits on the device. */
@Component({
  selector: 'core-course-unsent-note',
  imports: [CoreNoteComponent, CoreTranslatePipe],
  template: `
    @if (activity().hasOffline()) {
      <core-note kind="warning">{{ 'core.hasdatatosync' | translate: { $a: activity().moduleName() } }}</core-note>
    }
  `,
})
export class CoreCourseUnsentNoteComponent {
  readonly activity = input.required<CoreCourseActivityIndexBase>();
}
