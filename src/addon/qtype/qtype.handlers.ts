import { inject } from '@angular/core';
import { CoreQuestionDelegate } from '@core/question/question-delegate.service';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { calculatedType } from './calculated/calculated.handler';
import { descriptionType } from './description/description.handler';
import { essayType } from './essay/essay.handler';
import { matchType } from './match/match.handler';
import { multichoiceType } from './multichoice/multichoice.handler';
import { shortAnswerType } from './shortanswer/shortanswer.handler';

export function registerQuestionTypes(): void {
  const delegate = inject(CoreQuestionDelegate);
  const types = [multichoiceType, shortAnswerType, calculatedType, matchType, essayType, descriptionType];
  types.forEach((type) => delegate.registerHandler(type as CoreQuestionHandler));
}
