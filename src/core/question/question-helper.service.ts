import { Injectable, inject } from '@angular/core';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { QuizAnswers } from './question.records';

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
}
