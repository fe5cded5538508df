import { Directive, ElementRef, forwardRef, inject } from '@angular/core';
import { NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/**
 * Browsers give a field in which half a date stands as an empty one. Its control is not valid then. They tell nobody when
 * that half is typed or taken out, so keys are watched.
 */
@Directive({
  selector: 'input[type]',
  providers: [{ provide: NG_VALIDATORS, useExisting: forwardRef(() => CoreHalfTypedDirective), multi: true }],
  host: { '(keyup)': 'check()', '(blur)': 'check()' },
})
export class CoreHalfTypedDirective implements Validator {
  private readonly field: HTMLInputElement = inject(ElementRef).nativeElement;
  private changed?: () => void;

  registerOnValidatorChange(changed: () => void): void {
    this.changed = changed;
  }

  protected check(): void {
    this.changed?.();
  }

  validate(): ValidationErrors | null {
    const { type, validity } = this.field;
    return validity.badInput ? { [type === 'date' ? 'date' : 'pattern']: true } : null;
  }
}
