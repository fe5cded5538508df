/*
 * Passes the base class the lesson's names, its listing web service and a component that loads on
 * demand.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModLessonModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModLesson',
      'lesson',
      () => import('./index/index').then((m) => m.AddonModLessonIndexComponent),
      'mod_lesson_get_lessons_by_courses',
    );
  }
}
