/*
 * Hands the question type handlers to the question delegate. The handler objects load together
 * with this code, while the multichoice and short answer ones import their components only when
 * asked.
 */
import { inject } from '@angular/core';
import { CoreQuestionDelegate } from '@core/question/question-delegate.service';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { calculatedType } from './calculated/calculated.handler';
import { dragOntoImageType } from './ddimageortext/ddimageortext.handler';
import { dragMarkerType } from './ddmarker/ddmarker.handler';
import { dragIntoTextType } from './ddwtos/ddwtos.handler';
import { descriptionType } from './description/description.handler';
import { essayType } from './essay/essay.handler';
import { gapSelectType } from './gapselect/gapselect.handler';
import { matchType } from './match/match.handler';
import { multiAnswerType } from './multianswer/multianswer.handler';
import { multichoiceType } from './multichoice/multichoice.handler';
import { shortAnswerType } from './shortanswer/shortanswer.handler';

export function registerQuestionTypes(): void {
  // inject needs an injection context, so the caller has to run the function within one.
  const delegate = inject(CoreQuestionDelegate);
  const types = [
    calculatedType,
    descriptionType,
    dragIntoTextType,
    dragMarkerType,
    dragOntoImageType,
    essayType,
    gapSelectType,
    matchType,
    multiAnswerType,
    multichoiceType,
    shortAnswerType,
  ];
  // The cast drops the question type each handler is written for, so from here on the compiler no
  // longer checks that a handler gets questions of its own type.
  types.forEach((type) => delegate.registerHandler(type as CoreQuestionHandler));
}
