/** A control that says so itself, or what is told beside it. */
const WRONG = '.ng-invalid:not(form, .core-field, [formGroupName]), core-input-errors [role="alert"]';
const FIELDS = 'input, select, textarea, [contenteditable="true"], ion-button';

/** Puts the focus in the first field that is wrong. Answers that field, or what tells of it where none takes the focus. */
export function focusWrongField(content: Element): Element | null {
  const wrong = content.querySelector(WRONG);
  for (let part = wrong; part && part !== content; part = part.parentElement) {
    const fields = part.matches(FIELDS) ? [part] : [...part.querySelectorAll(FIELDS)];
    const field = fields.find((own) => takesFocus(own as HTMLElement));
    if (field) {
      return field;
    }
  }
  return wrong;
}

/** One that is hidden takes none. */
function takesFocus(field: HTMLElement): boolean {
  field.focus({ preventScroll: true });
  return field.matches(':focus');
}
