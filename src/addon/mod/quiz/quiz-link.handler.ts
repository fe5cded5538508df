/*
 * Answers links to the index of a quiz by giving the base class its names; whether they are
 * enabled is asked of the quiz service each time.
 */
import { inject } from '@angular/core';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { AddonModQuizProvider } from './quiz.service';

export class AddonModQuizIndexLinkHandler extends CoreModuleIndexLinkHandlerBase {
  override readonly name = 'AddonModQuizIndexLinkHandler';

  private readonly quizzes = inject(AddonModQuizProvider);

  constructor() {
    super('AddonModQuiz', 'quiz');
  }

  override isEnabled(): Promise<boolean> {
    return this.quizzes.isPluginEnabled();
  }
}
