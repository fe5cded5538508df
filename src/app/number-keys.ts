import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { toLatinDigits } from '@core/services/latin-digits';

/** In or around a field of another type, the class says that it is for a number. */
const NUMBER_FIELDS =
  'input:is([type=number], [type=tel], [inputmode=numeric], [inputmode=decimal], .core-number, .core-number *)';

/**
 * Keyboards have the digits of their language. Browsers take no others than their own in a field for numbers, and sites read
 * few others, so such a field gets what both know.
 */
@Injectable({ providedIn: 'root' })
export class NumberKeys {
  private readonly lang = inject(CoreLangProvider);

  listen(): void {
    addEventListener('beforeinput', (event) => this.check(event), { capture: true });
    // Firefox goes on to write what was composed until then.
    addEventListener('compositionend', (event) => setTimeout(() => correct(event)), { capture: true });
  }

  private check(event: InputEvent): void {
    const field = event.target as Element;
    const text = event.data ?? '';
    const known = this.isLostComma(text, field) ? '.' : toLatinDigits(text);
    if (known !== text && event.cancelable && field.matches(NUMBER_FIELDS)) {
      event.preventDefault();
      // So that it can be undone.
      document.execCommand('insertText', false, known);
    }
  }

  /** Chromium goes by its own language and leaves the sign out where that has another one: "7,5" would be 75. */
  private isLostComma(text: string, field: Element): boolean {
    return text === ',' && field.matches('[type=number]') && (0.5).toLocaleString(this.lang.locales()).includes(',');
  }
}

/** What takes several keys, such as the wide digits of Japanese, cannot be held up, so it is changed once it stands there. */
function correct({ target, data }: CompositionEvent): void {
  const field = target as HTMLInputElement;
  const known = toLatinDigits(data);
  if (known !== data && field.matches(NUMBER_FIELDS) && field.value.includes(data)) {
    const { selectionEnd } = field;
    field.value = field.value.replace(data, known);
    field.setSelectionRange(selectionEnd, selectionEnd);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
}
