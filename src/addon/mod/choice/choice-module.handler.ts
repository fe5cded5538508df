/*
 * Hands the base class what is particular to choices; the component loads when the base calls the
 * import.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModChoiceModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModChoice',
      'choice',
      () => import('./index/index').then((m) => m.AddonModChoiceIndexComponent),
      'mod_choice_get_choices_by_courses',
    );
  }
}
