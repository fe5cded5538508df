import { inject } from '@angular/core';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { AddonNotesAddNoteUserHandler } from './add-note-user.handler';
import { AddonNotesCourseOptionHandler } from './course-option.handler';

export function registerNotesCourseOptions(): void {
  inject(CoreCourseOptionsDelegate).registerHandler(new AddonNotesCourseOptionHandler());
}

export function registerNotesProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new AddonNotesAddNoteUserHandler());
}
