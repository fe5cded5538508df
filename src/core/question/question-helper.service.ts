import { Injectable, inject } from '@angular/core';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { findFormNames } from './question-texts';
import type { QuizAnswers, QuizQuestionRecord } from './question.records';

/** Reads answers from the form around the questions. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionHelperProvider {
  private readonly domUtils = inject(CoreDomUtilsProvider);

  /** The value of each named field, "0" where nothing is ticked. None without a form. */
  getAnswersFromForm(form: HTMLFormElement | null | undefined): QuizAnswers {
    const fields = Object.entries(form ? this.domUtils.getDataFromForm(form) : {});
    const boxes = [...(form?.querySelectorAll<HTMLInputElement>('[type="checkbox"]:checked') ?? [])];
    const ticked = new Map(boxes.map(({ name, value }) => [name, value]));
    return Object.fromEntries(
      fields.map(([name, value]) => [name, typeof value === 'boolean' ? (ticked.get(name) ?? '0') : value]),
    );
  }

  /** What the site takes of them: questions that are closed already have no answers any more. */
  async prepareAnswers(questions: readonly QuizQuestionRecord[], answers: QuizAnswers): Promise<QuizAnswers> {
    const closed = questions.filter(({ readOnly }) => readOnly).map(findFormNames);
    return Object.fromEntries(Object.entries(answers).filter(([name]) => !closed.some((names) => names.has(name))));
  }
}
