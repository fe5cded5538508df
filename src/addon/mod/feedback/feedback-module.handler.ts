import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModFeedbackProvider } from './feedback.service';

export class AddonModFeedbackModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly feedbacks = inject(AddonModFeedbackProvider);

  constructor() {
    super('AddonModFeedback', 'feedback', () => import('./index/index').then((m) => m.AddonModFeedbackIndexComponent));
  }

  override isEnabled(): Promise<boolean> {
    return this.feedbacks.isPluginEnabled();
  }
}
