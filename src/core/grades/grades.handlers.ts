/*
 * Registers the grades with the delegates for course options and user profiles. Both functions
 * call `inject`, so they have to run in an injection context, before anything asynchronous.
 */
import { inject } from '@angular/core';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { CoreGradesCourseOptionHandler } from './course-option.handler';
import { CoreGradesUserHandler } from './user.handler';

export function registerGradesCourseOptions(): void {
  inject(CoreCourseOptionsDelegate).registerHandler(new CoreGradesCourseOptionHandler());
}

export function registerGradesProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new CoreGradesUserHandler());
}
