/*
 * Registers the feedback activity with the course: its names and its index component, imported
 * only on demand.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModFeedbackModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModFeedback',
      'feedback',
      () => import('./index/index').then((m) => m.AddonModFeedbackIndexComponent),
      'mod_feedback_get_feedbacks_by_courses',
    );
  }
}
