/*
 * Adds the competency entries for courses and for user profiles to their delegates. Both functions
 * use inject and so need an injection context; either can run without the other.
 */
import { inject } from '@angular/core';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { AddonCompetencyCourseOptionHandler } from './course-option.handler';
import { AddonCompetencyUserHandler } from './user.handler';

export function registerCompetencyCourseOptions(): void {
  inject(CoreCourseOptionsDelegate).registerHandler(new AddonCompetencyCourseOptionHandler());
}

export function registerCompetencyProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new AddonCompetencyUserHandler());
}
