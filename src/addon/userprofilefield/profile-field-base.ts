import { Directive, type OnChanges, computed, inject, input, signal } from '@angular/core';
import { FormControl, type FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { type CoreUserProfileFieldRecord, getModelName } from '@core/user/profile-field.records';

/** Shows a profile field of one type, or adds a control to a form and lets the user fill it in. */
@Directive()
export abstract class AddonUserProfileFieldBase implements OnChanges {
  readonly field = input<CoreUserProfileFieldRecord>();
  readonly edit = input<unknown>(false);
  readonly signup = input<unknown>(false);
  readonly form = input<FormGroup>();

  /** Whether anybody is to see the field. */
  protected readonly isMeant: (field: CoreUserProfileFieldRecord) => boolean = () => true;

  private readonly utils = inject(CoreUtilsProvider);
  private readonly edits = computed(() => this.utils.isTrueOrOne(this.edit()));

  /** The field when its value is to be shown. */
  protected readonly shown = computed(() => {
    const field = this.field();
    return !this.edits() && field?.name && this.isMeant(field) ? field : undefined;
  });
  /** The field when it is to be filled in. */
  protected readonly edited = computed(() => {
    const field = this.field();
    return this.edits() && field?.shortname && (this.isMeant(field) || this.isNeeded(field)) ? field : undefined;
  });
  protected readonly control = signal(new FormControl());
  /** The value before anybody has filled in the field. */
  protected readonly initialValue: unknown = null;

  /** A hidden field has a control, too: its value is sent with the others. */
  ngOnChanges(): void {
    const field = this.field();
    const form = this.form();
    if (this.edits() && field?.shortname && form) {
      const control = form.registerControl(getModelName(field), new FormControl(this.initialValue)) as FormControl;
      // Nobody could fill in what is hidden.
      control.setValidators(this.edited() ? this.getValidators(field) : null);
      control.updateValueAndValidity();
      this.control.set(control);
    }
  }

  protected getValidators({ required }: CoreUserProfileFieldRecord): ValidatorFn[] {
    return this.utils.isTrueOrOne(required) ? [Validators.required] : [];
  }

  /** Without it the site refuses the new account. */
  private isNeeded({ required }: CoreUserProfileFieldRecord): boolean {
    return this.utils.isTrueOrOne(this.signup()) && this.utils.isTrueOrOne(required);
  }
}

/** Sites mark so which menus and texts the app shows. */
export function isForEmployees({ description }: CoreUserProfileFieldRecord): boolean {
  return description === 'employee';
}
