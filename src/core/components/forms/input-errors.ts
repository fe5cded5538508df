import { Component, computed, effect, inject, input, signal } from '@angular/core';
import type { AbstractControl, ValidationErrors } from '@angular/forms';
import { CoreLangProvider } from '@core/lang/lang.service';

/** What can be wrong with a field, in the order in which it is told, with the text for each. */
const DEFAULT_TEXTS = {
  required: 'core.required',
  email: 'core.login.invalidemail',
  url: 'core.login.invalidurl',
  date: 'core.login.invaliddate',
  time: 'core.login.invalidtime',
  minlength: 'core.login.invalidvalueminlength',
  maxlength: 'core.login.invalidvaluemaxlength',
  min: 'core.login.invalidvaluemin',
  max: 'core.login.invalidvaluemax',
  pattern: 'core.login.invalidvalue',
};
type ErrorKey = keyof typeof DEFAULT_TEXTS;

/** The fields in which validators give the limit that was not kept. */
interface Limits {
  readonly min?: number;
  readonly max?: number;
  readonly requiredLength?: number;
}

/** Says below a form field what is wrong with it, once the user has changed it. */
@Component({
  selector: 'core-input-errors',
  template: `
    @if (texts().length) {
      <div role="alert">
        @for (text of texts(); track $index) {
          <p class="core-input-error">{{ text }}</p>
        }
      </div>
    }
  `,
  styles: `
    p {
      margin-top: var(--space-1);
      color: var(--danger);
      font-size: var(--text-small);
      line-height: var(--line-heading);
    }
  `,
})
export class CoreInputErrorsComponent {
  readonly formControl = input<AbstractControl | null | undefined>(undefined, { alias: 'control' });
  /** Texts of the field's own, by the names of the errors. */
  readonly errorMessages = input<Readonly<Record<string, string>> | null | undefined>();
  /** An error that the page found, shown whatever the state of the control. */
  readonly errorText = input<string | null | undefined>();
  /** What stands in a field without a control, and how long that may be. */
  readonly typed = input('');
  readonly longest = input(Infinity);

  private readonly lang = inject(CoreLangProvider);
  private readonly errors = signal<ValidationErrors>({});

  protected readonly errorKeys = Object.keys(DEFAULT_TEXTS) as ErrorKey[];
  protected readonly texts = computed(() => {
    const keys = this.errorKeys.filter((key) => key in this.errors());
    // Half a date is empty for browsers, but nobody finds it missing.
    const told = keys.length > 1 ? keys.filter((key) => key !== 'required') : keys;
    const found = told.map((key) => this.getText(key));
    const length = this.typed().length > this.longest() && this.getText('maxlength', this.longest());
    return [...found, length, this.errorText()].filter((text) => !!text);
  });

  constructor() {
    effect((onCleanup) => {
      const control = this.formControl();
      const look = () => this.errors.set((control?.dirty && control.errors) || {});
      look();
      const changes = control?.events.subscribe(look);
      onCleanup(() => changes?.unsubscribe());
    });
  }

  private getText(key: ErrorKey, longest?: number): string {
    const { min, max, requiredLength = longest } = Object(this.errors()[key]) as Limits;
    return this.errorMessages()?.[key] || this.lang.instant(DEFAULT_TEXTS[key], { $a: min ?? max ?? requiredLength });
  }
}
