import { Directive, ElementRef, inject, viewChild } from '@angular/core';
import type { TextWithInputsQuestion } from '@contract/questions';
import { CoreLangProvider } from '@core/lang/lang.service';
import { ANSWER_MARKS } from '@core/question/answer-mark';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { escapeHtml } from '@core/services/escape-html';
import { parseHtml } from '@core/services/parse-html';
import type { CoreQuestionHandler, CoreQuestionProgress, QuizAnswers } from '@core/question/question.records';

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const FIELDS = ':is(input, select, textarea)[name]:not([type="hidden"], [type="submit"])';
const CHOICE = '[type="checkbox"], [type="radio"]';
const TYPING_AIDS = ['autocapitalize', 'autocorrect'];

/** The base of the types whose fields stand in the question's own text. */
@Directive()
export abstract class AddonQtypeFieldsInText extends CoreQuestionBaseComponent<TextWithInputsQuestion> {
  private readonly lang = inject(CoreLangProvider);
  private readonly text = viewChild.required<unknown, ElementRef<HTMLElement>>('text', { read: ElementRef });

  /** The site wrote the fields for a page of its own. */
  protected questionRendered(): void {
    findFields(this.text().nativeElement).forEach((field, index) => {
      field.disabled ||= this.question().readOnly;
      field.spellcheck = false;
      TYPING_AIDS.forEach((aid) => field.setAttribute(aid, 'off'));
      if (!field.labels?.length && !field.matches('[aria-label], [aria-labelledby]')) {
        field.setAttribute('aria-label', `${this.lang.instant('core.question.answer')} ${index + 1}`);
      }
      const mark = Object.entries(ANSWER_MARKS).find(([style]) => field.closest(`.${style}`));
      if (mark) {
        field.setAttribute('aria-description', this.lang.instant(mark[1]));
      }
      if (field.disabled && !field.matches(`select, ${CHOICE}`)) {
        showWhole(field);
      } else if (field instanceof HTMLInputElement && field.type === 'text') {
        // An answer that was typed before shows to its last letter.
        field.size = Math.max(field.size, field.value.length);
      }
    });
  }
}

/** What types with fields in their text do with answers that this device kept. */
export const fieldsInText: Pick<CoreQuestionHandler<TextWithInputsQuestion>, 'describe' | 'getProgress' | 'restore'> = {
  restore: (question, answers) => ({ ...question, text: fillIn(question, answers).innerHTML }),

  describe: (question, answers) =>
    findFields(fillIn(question, answers))
      .filter(readField)
      .map((field) => escapeHtml(findChoice(field)?.textContent ?? field.value))
      .join(', '),

  getProgress(question, answers): CoreQuestionProgress {
    const fields = findFields(fillIn(question, answers));
    const isFilled = (name: string) => fields.some((field) => field.name === name && readField(field));
    const names = [...new Set(fields.map(({ name }) => name))];
    const isDone = names.every((name) => isFilled(name) || fields.some((field) => field.name === name && isBox(field)));
    return !names.some(isFilled) ? 'todo' : isDone ? 'complete' : 'incomplete';
  },
};

/** A closed field would cut off what does not fit. It stays in the form, which is compared with what it held before. */
function showWhole(field: Field): void {
  const text = document.createElement('span');
  text.className = `core-question-closed ${field.className}`;
  text.textContent = field.value;
  text.role = 'textbox';
  text.ariaReadOnly = 'true';
  text.ariaLabel = field.labels?.[0]?.textContent.trim() || field.ariaLabel;
  text.ariaDescription = field.ariaDescription;
  field.hidden = true;
  field.after(text);
}

function findFields(place: ParentNode): Field[] {
  return [...place.querySelectorAll<Field>(FIELDS)];
}

/** The text with these answers in its fields, where the site would have put them. */
function fillIn({ text }: TextWithInputsQuestion, answers: QuizAnswers): HTMLElement {
  const body = parseHtml(text);
  for (const field of findFields(body).filter(({ name }) => name in answers)) {
    writeField(field, answers[field.name]);
  }
  return body;
}

function writeField(field: Field, value: string): void {
  if (field instanceof HTMLSelectElement) {
    [...field.options].forEach((option) => option.toggleAttribute('selected', option.value === value));
  } else if (isBox(field) || field.type === 'radio') {
    field.toggleAttribute('checked', field.value === value);
  } else if (field instanceof HTMLTextAreaElement) {
    field.textContent = value;
  } else {
    field.setAttribute('value', value);
  }
}

function readField(field: Field): string {
  const isChosen = field.matches(CHOICE) ? field.matches(':checked') : true;
  return isChosen ? field.value.trim() : '';
}

/** What people read in place of the value. */
function findChoice(field: Field): Element | null | undefined {
  return field instanceof HTMLSelectElement
    ? field.selectedOptions[0]
    : field.matches(CHOICE)
      ? field.closest('label')
      : undefined;
}

function isBox({ type }: Field): boolean {
  return type === 'checkbox';
}
