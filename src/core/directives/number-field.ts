import {
  Directive,
  ElementRef,
  computed,
  forwardRef,
  inject,
  input,
  model,
  numberAttribute,
  signal,
} from '@angular/core';
import {
  type AbstractControl,
  type ControlValueAccessor,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  type ValidationErrors,
  type Validator,
} from '@angular/forms';
import { CoreLangProvider } from '@core/lang/lang.service';
import { isNumber, readNumber, writeNumber } from '@core/services/typed-numbers';
import { Device } from '@platform/device';

const ITSELF = forwardRef(() => CoreNumberFieldDirective);

/**
 * A field for a number, which its control or signal has as text: "7.5". Browsers give "4-5" in a field of their own as an
 * empty one; here it stays what was typed, and the control is not valid.
 */
@Directive({
  selector: 'input[core-number]',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: ITSELF, multi: true },
    { provide: NG_VALIDATORS, useExisting: ITSELF, multi: true },
  ],
  host: {
    class: 'core-number',
    autocomplete: 'off',
    '[attr.inputmode]': 'keys()',
    '[attr.aria-invalid]': 'isWrong()',
    '[value]': 'shown()',
    '(input)': 'type()',
    '(blur)': 'leave()',
  },
})
export class CoreNumberFieldDirective implements ControlValueAccessor, Validator {
  readonly value = model('', { alias: 'core-number' });
  readonly min = input(Number.NaN, { transform: numberAttribute });

  private readonly field: HTMLInputElement = inject(ElementRef).nativeElement;
  private readonly isIOS = inject(Device).isIOS;
  private readonly locales = inject(CoreLangProvider).locales;
  private readonly typed = signal('');
  private changed?: (value: string) => void;
  private touched?: () => void;

  /** The number keys of iPhones have no minus. */
  protected readonly keys = computed(() => (this.isIOS && !(this.min() >= 0) ? null : 'decimal'));
  protected readonly isWrong = computed(() => this.value() !== '' && !isNumber(this.value()));
  /** While somebody types, the text stays theirs: "7," is on its way to "7,5". */
  protected readonly shown = computed(() => {
    const isTyped = readNumber(this.typed(), this.locales()) === this.value();
    return isTyped ? this.typed() : writeNumber(this.value(), this.locales());
  });

  protected type(): void {
    this.typed.set(this.field.value);
    this.value.set(readNumber(this.field.value, this.locales()));
    this.changed?.(this.value());
  }

  protected leave(): void {
    this.touched?.();
  }

  writeValue(value: unknown): void {
    this.value.set(String(value ?? ''));
  }

  registerOnChange(changed: (value: string) => void): void {
    this.changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  validate({ value }: AbstractControl): ValidationErrors | null {
    return (value ?? '') === '' || isNumber(String(value)) ? null : { pattern: true };
  }
}
