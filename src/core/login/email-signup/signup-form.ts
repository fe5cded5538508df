import { type AbstractControl, FormControl, FormRecord, type ValidationErrors, Validators } from '@angular/forms';
import type { SignupProfileField, SignupSettings } from '@contract/accounts';

export function createSignupForm(): FormRecord {
  const email = new FormControl('');
  const email2 = new FormControl('', isSameAs(email));
  email.valueChanges.subscribe(() => email2.updateValueAndValidity());
  return new FormRecord<AbstractControl>({
    username: new FormControl('', Validators.required),
    password: new FormControl('', Validators.required),
    email,
    email2,
  });
}

/** Adds what the site asks for. What the visitor has filled in before stays. */
export function completeSignupForm(form: FormRecord, settings: SignupSettings): void {
  form.registerControl('city', new FormControl(settings.defaultcity ?? ''));
  form.registerControl('country', new FormControl(settings.country ?? ''));
  for (const name of settings.namefields) {
    form.registerControl(name, new FormControl('', Validators.required));
  }
  if (settings.sitepolicy) {
    form.registerControl('policyagreed', new FormControl(false, Validators.requiredTrue));
  }
  form.updateValueAndValidity();
}

/** The app shows three of the menus and texts in the first category, and asks everybody for the type of the account. */
export function markProfileFields(fields: readonly SignupProfileField[]): void {
  for (const field of fields) {
    field.description = ['Contact', 'Gender', 'type'].includes(field.shortname) ? 'employee' : 'not employee';
    if (field.shortname === 'type') {
      field.datatype = 'menu';
      field.required = 1;
    }
  }
}

/** Either of the two may be empty. */
function isSameAs(other: AbstractControl) {
  return ({ value }: AbstractControl): ValidationErrors | null =>
    value && other.value && value !== other.value ? { pattern: true } : null;
}
