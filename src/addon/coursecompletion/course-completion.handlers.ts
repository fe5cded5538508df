/*
 * Registers the completion handlers, one with the course options delegate and one with the user
 * delegate. Both functions call inject(), so they have to run in an injection context; elsewhere
 * Angular throws.
 */
import { inject } from '@angular/core';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { AddonCourseCompletionCourseOptionHandler } from './course-option.handler';
import { AddonCourseCompletionUserHandler } from './user.handler';

export function registerCompletionCourseOptions(): void {
  inject(CoreCourseOptionsDelegate).registerHandler(new AddonCourseCompletionCourseOptionHandler());
}

export function registerCompletionProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new AddonCourseCompletionUserHandler());
}
