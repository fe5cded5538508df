/*
 * Turns a stored lesson page into the markup of its form. Content pages get one button for each
 * way on, while questions get controls that fit their type. The names of the controls are also the
 * keys of step.data, and that is how an earlier answer finds its way back into the form.
 */
import { html, raw } from 'hono/html';
import type { Markup } from '../../pages/layout';
import { rowsOf } from './marking';
import type { StoredPage, StoredStep } from './records';

/** The page with its form. With a step it shows what was answered, and nothing can be changed. */
export function drawPage(page: StoredPage, step?: StoredStep): string {
  const contents = html`<div class="contents">${raw(page.contents)}</div>`;
  // Comes before the type is looked at, so even an essay needs one answer record to get its text
  // box.
  if (!page.answers.length) {
    return String(contents);
  }
  return String(page.type === 'content' ? drawButtons(page, contents) : drawQuestion(page, contents, step));
}

/**
 * Each button has a form of its own, so a click sends just the answerid of that way. No step
 * arrives here: the buttons look the same in a review.
 */
function drawButtons({ id, answers }: StoredPage, contents: Markup): Markup {
  const buttons = answers.map(
    (way, index) =>
      html`<form method="post">
        <input type="hidden" name="pageid" value="${id}" />
        <input type="hidden" name="answerid" value="${way.id}" />
        <input type="submit" id="page-button-${index}" value="${way.answer}" />
      </form>`,
  );
  return html`${contents}
    <div class="branchbuttoncontainer">${buttons}</div>`;
}

function drawQuestion(page: StoredPage, contents: Markup, step?: StoredStep): Markup {
  return html`<form method="post">
    ${contents}
    <input type="hidden" name="pageid" value="${page.id}" />
    ${drawControls(page, step)}
    <input type="submit" value="${step ? 'Continue' : 'Submit'}" />
  </form>`;
}

function drawControls(page: StoredPage, step?: StoredStep): Markup | Markup[] {
  const { type, answers, multi } = page;
  const given = step?.data ?? {};
  // Browsers do not send disabled controls, so "Continue" posts only the pageid.
  const disabled = step ? raw('disabled') : '';
  if (type === 'shortanswer' || type === 'numerical') {
    const value = given['answer'] ?? '';
    return html`<input type="text" id="id_answer" name="answer" maxlength="200" value="${value}" ${disabled} />`;
  }
  if (type === 'essay') {
    return html`<textarea name="answer" ${disabled}>${given['answer'] ?? ''}</textarea>`;
  }
  if (type === 'matching') {
    // Sorted, so that the order of the choices does not give the pairs away. map has made a new
    // array, so the page keeps its own order.
    const partners = rowsOf(page)
      .map(({ response }) => response)
      .sort();
    return rowsOf(page).map(({ id, answer }) => {
      const name = `response[${id}]`;
      // The Set offers a partner shared by two rows only once. The empty value comes first and
      // reads "Choose…".
      const options = ['', ...new Set(partners)].map(
        (value) =>
          html`<option value="${value}" ${given[name] === value ? raw('selected') : ''}>${value || 'Choose…'}</option>`,
      );
      return html`<label for="row_${id}">${raw(answer)}</label>
        <select id="row_${id}" name="${name}" ${disabled}>
          ${options}
        </select>`;
    });
  }
  return answers.map(({ id, answer }) => {
    // With multi, answer 12 is a checkbox "answer[12]" with value "1". Otherwise all answers share
    // the name "answerid", so only one can be chosen, and the value is the id.
    const [kind, name, value] = multi ? ['checkbox', `answer[${id}]`, '1'] : ['radio', 'answerid', String(id)];
    const checked = given[name] === value ? raw('checked') : '';
    return html`<label for="answer_${id}">
      <input type="${kind}" id="answer_${id}" name="${name}" value="${value}" ${checked} ${disabled} />
      ${raw(answer)}
    </label>`;
  });
}
