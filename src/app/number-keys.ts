import { Injectable } from '@angular/core';
import { toLatinDigits } from '@core/services/latin-digits';

/** Around a field of another type, the class says that it is for a number. */
const NUMBER_FIELDS =
  'input:is([type=number], [type=tel], [inputmode=numeric], [inputmode=decimal]), .core-number input';

/**
 * Keyboards have the digits of their language. Browsers take no others than their own in a field for numbers, and sites read
 * few others, so such a field gets what both know.
 */
@Injectable({ providedIn: 'root' })
export class NumberKeys {
  listen(): void {
    addEventListener('beforeinput', (event) => this.check(event), { capture: true });
  }

  private check(event: InputEvent): void {
    const text = event.data ?? '';
    const latin = toLatinDigits(text);
    if (latin !== text && event.cancelable && (event.target as Element).matches(NUMBER_FIELDS)) {
      event.preventDefault();
      // So that it can be undone.
      document.execCommand('insertText', false, latin);
    }
  }
}
