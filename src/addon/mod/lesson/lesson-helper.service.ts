/*
 * Turns the HTML of lesson pages into plain data, and answers into what a form would send.
 * getQuestionFromPageData chooses a template by the controls it finds and builds a form whose
 * controls bear the names of the inputs. prepareQuestionData, fillForm and describeAnswer rely on
 * those names, so they need the question that came with the form. The service keeps no state
 * between calls.
 */
import { Injectable } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import type { LessonEnd, LessonPageView } from '@contract/lesson';
import { escapeHtml } from '@core/services/escape-html';
import { formatHtmlLines } from '@core/services/html-lines';
import { parseHtml } from '@core/services/parse-html';
import type {
  AddonModLessonActivityLink,
  AddonModLessonContentAnswer,
  AddonModLessonEolData,
  AddonModLessonOption,
  AddonModLessonPageButton,
  AddonModLessonPageValues,
  AddonModLessonQuestion,
} from './lesson.records';

export type AddonModLessonQuestionForm = FormGroup<Record<string, FormControl<string | boolean | null>>>;
type AddonModLessonFormValues = Readonly<Record<string, string | boolean | null>>;

/** Reads the pages of a lesson, which the site gives as HTML, and writes what is submitted. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonHelperProvider {
  formatActivityLink(html: string): AddonModLessonActivityLink {
    const link = parseHtml(html).querySelector('a');
    return link
      ? { formatted: true, label: link.innerHTML, href: link.href }
      : { formatted: false, label: html, href: '' };
  }

  readEnd({ activitylink, ...end }: LessonEnd): AddonModLessonEolData {
    // activitylink is taken out of the rest first, so a falsy one leaves the key out altogether
    // instead of being copied as it came.
    const value = activitylink && this.formatActivityLink(String(activitylink.value));
    return { ...end, ...(value && { activitylink: { value } }) };
  }

  getContentPageAnswerDataFromHtml(html: string): AddonModLessonContentAnswer {
    const body = parseHtml(html);
    const button = body.querySelector<HTMLInputElement>('input[type="button"]');
    // Taken out before the HTML is read, or the button would turn up in the content too. Further
    // buttons stay in it.
    button?.remove();
    return { buttonText: button?.value ?? '', content: body.innerHTML.trim() };
  }

  getPageButtonsFromHtml(html: string): AddonModLessonPageButton[] {
    const body = parseHtml(html);
    // Without the container the whole body serves, but only if one of its forms has a submit
    // input. Otherwise the list is empty.
    const container =
      body.querySelector('.branchbuttoncontainer') ?? (body.querySelector('form input[type="submit"]') && body);
    return [...(container?.querySelectorAll('form') ?? [])].flatMap((form) => readButton(form) ?? []);
  }

  getPageContentsFromPageData({ pagecontent, page }: Pick<LessonPageView, 'pagecontent' | 'page'>): string {
    // The contents of the page record step in only when the element is missing; an empty element
    // gives an empty text.
    return parseHtml(pagecontent).querySelector('.contents')?.innerHTML.trim() ?? page.contents;
  }

  /** The question of a page, with its answers in the form; nothing for a page without one. */
  getQuestionFromPageData({
    pagecontent,
  }: Pick<LessonPageView, 'pagecontent'>):
    | { readonly question: AddonModLessonQuestion; readonly form: AddonModLessonQuestionForm }
    | undefined {
    const body = parseHtml(pagecontent);
    const form = body.querySelector('.branchbuttoncontainer') ? null : body.querySelector('form');
    const controls: AddonModLessonQuestionForm = new FormGroup({});
    // Each reader fills the controls as it goes. readFields gets its turn only when the form has
    // no radio or checkbox.
    const template = form && (readChoices(form, controls) ?? readFields(form, controls));
    if (!template) {
      return undefined;
    }
    const hiddenInputs = findAll(form, 'input[type="hidden"]').map(({ name, value }) => ({ name, value }));
    const submit = form.querySelector<HTMLInputElement>('[type="submit"]');
    return { question: { ...template, hiddenInputs, submitLabel: submit?.value ?? '' }, form: controls };
  }

  /** What a browser would send: boxes that are not ticked, and buttons of which none is pressed, are left out. */
  prepareQuestionData(
    { hiddenInputs, multi, controlName, essayName }: AddonModLessonQuestion,
    values: AddonModLessonFormValues,
  ): AddonModLessonPageValues {
    const hidden = hiddenInputs.map(({ name, value }) => [name, value]);
    // With boxes, only the ticked ones stay. Otherwise only the control called controlName can
    // drop out, when it has no value. A short answer has no controlName, so an empty one is still
    // sent as an empty text.
    const sent = Object.entries(values).filter(([name, value]) => (multi ? value : name !== controlName || value));
    const write = (name: string, value: unknown) =>
      name === essayName ? formatHtmlLines(String(value ?? '')) : String(value ?? '');
    // Later pairs win, so an answer replaces a hidden input of the same name. A ticked box named b
    // gives { b: '1' }, whatever value it had in the HTML.
    return Object.fromEntries([...hidden, ...sent.map(([name, value]) => [name, multi ? '1' : write(name, value)])]);
  }

  /** Puts an answer back into the form from which it came. */
  fillForm({ multi }: AddonModLessonQuestion, form: AddonModLessonQuestionForm, data: AddonModLessonPageValues): void {
    // For boxes the name alone counts, since prepareQuestionData leaves out those that are not
    // ticked. Elsewhere a missing name becomes null.
    const values = Object.keys(form.controls).map((name) => [name, multi ? name in data : (data[name] ?? null)]);
    form.patchValue(Object.fromEntries(values));
  }

  /** The answer as its user reads it, as HTML. */
  describeAnswer(question: AddonModLessonQuestion, data: AddonModLessonPageValues): string {
    const { template, multi, controlName, options = [], rows = [] } = question;
    if (template === 'multichoice') {
      const isChosen = ({ name, value }: AddonModLessonOption) => (multi ? data[name!] : data[controlName!] === value);
      return options
        .filter(isChosen)
        .map(({ text }) => text)
        .join(', ');
    }
    if (template === 'matching') {
      return rows.map(({ text, name }) => `${text}: ${escapeHtml(data[name])}`).join('<br>');
    }
    // An essay goes out as it is, because prepareQuestionData has already written it as HTML. A
    // short answer is plain text and is escaped.
    return template === 'essay' ? (data[question.essayName!] ?? '') : escapeHtml(data[question.input!.name]);
  }
}

type Template = Omit<AddonModLessonQuestion, 'hiddenInputs' | 'submitLabel'>;

function findAll(form: Element, selector: string): HTMLInputElement[] {
  return [...form.querySelectorAll<HTMLInputElement>(selector)];
}

function readButton(form: HTMLFormElement): AddonModLessonPageButton | undefined {
  const submit = form.querySelector<HTMLInputElement | HTMLButtonElement>(
    'input[type="submit"], button[type="submit"]',
  );
  const inputs = findAll(form, 'input');
  // A form with a button element but no input gives nothing either, even though it could be
  // submitted.
  if (!submit || !inputs.length) {
    return undefined;
  }
  // The submit input is not part of the data. Where a name comes twice the last value stays: a=1
  // and a=2 give { a: '2' }.
  const data = inputs.filter(({ type }) => type !== 'submit').map(({ name, value }) => [name, value]);
  return {
    id: submit.id,
    title: submit.title || submit.value,
    content: submit.localName === 'input' ? submit.value : submit.innerHTML.trim(),
    data: Object.fromEntries(data),
  };
}

function readChoices(form: Element, controls: AddonModLessonQuestionForm): Template | undefined {
  const inputs = findAll(form, 'input[type="radio"], input[type="checkbox"]');
  if (!inputs.length) {
    return undefined;
  }
  // The first input decides for the whole question. Boxes get a control each, under their own
  // names; radios share one, under the name of the first, and are told apart by value.
  const multi = inputs[0].type === 'checkbox';
  const options = inputs.map((input) => {
    const { id, name, value, disabled } = input;
    return { id, disabled, text: readLabel(input), ...(multi ? { name } : { value }) };
  });
  if (multi) {
    inputs.forEach(({ name, checked, disabled }) => addControl(controls, name, checked, disabled));
    return { template: 'multichoice', multi, options };
  }
  const [{ name, disabled }] = inputs;
  // Starts with the value of the checked radio, or null, and is disabled if the first radio is,
  // whatever the others are.
  addControl(controls, name, inputs.find(({ checked }) => checked)?.value ?? null, disabled);
  return { template: 'multichoice', multi, options, controlName: name };
}

function readFields(form: Element, controls: AddonModLessonQuestionForm): Template | undefined {
  const textarea = form.querySelector('textarea');
  // A textarea goes before selects and text inputs. Its control stays enabled even if the textarea
  // is disabled, which the template tells through its textarea field instead.
  if (textarea) {
    const control = new FormControl<string | null>(textarea.value);
    controls.addControl(textarea.name, control);
    return {
      template: 'essay',
      control,
      essayName: textarea.name,
      textarea: !textarea.disabled,
      useranswer: textarea.value,
    };
  }
  const selects = [...form.querySelectorAll('select')];
  if (selects.length) {
    selects.forEach(({ name, value, disabled }) => addControl(controls, name, value, disabled));
    const rows = selects.map((select) => ({
      id: select.id,
      name: select.name,
      text: readLabel(select),
      options: [...select.options].map(({ value, label }) => ({ value, label: label.trim() })),
    }));
    return { template: 'matching', rows };
  }
  const [input] = findAll(form, 'input[type="text"], input[type="number"]');
  if (!input) {
    return undefined;
  }
  const { id, name, maxLength, value, disabled } = input;
  addControl(controls, name, value, disabled);
  // Without the attribute a browser reports -1 as maxLength, which must not be passed on as a
  // limit.
  return { template: 'shortanswer', input: { id, name, maxlength: maxLength > 0 ? maxLength : undefined } };
}

function addControl(
  controls: AddonModLessonQuestionForm,
  name: string,
  value: string | boolean | null,
  disabled: boolean,
): void {
  // Angular takes value and disabled together as the first state. It keeps a control that already
  // has the name, so the first of two inputs with one name wins.
  controls.addControl(name, new FormControl({ value, disabled }));
}

/** Of its label, which may hold the control itself. */
function readLabel({ labels }: HTMLInputElement | HTMLSelectElement): string {
  // The work is done on a copy, since removing the control from the label itself would take it out
  // of the form that is still being read.
  const label = labels?.[0]?.cloneNode(true) as HTMLElement | undefined;
  label?.querySelectorAll('input, select').forEach((control) => control.remove());
  return label?.innerHTML.trim() ?? '';
}
