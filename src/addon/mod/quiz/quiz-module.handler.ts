/*
 * Describes the quiz to the base class, with its component as a function whose import waits for a
 * call.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModQuizModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModQuiz',
      'quiz',
      () => import('./index/index').then((m) => m.AddonModQuizIndexComponent),
      'mod_quiz_get_quizzes_by_courses',
    );
  }
}
