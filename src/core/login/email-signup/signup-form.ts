import { type AbstractControl, FormControl, FormRecord, type ValidationErrors, Validators } from '@angular/forms';
import type { SignupProfileField, SignupSettings } from '@contract/accounts';
import { LONGEST_TITLE } from '@core/services/lengths';
import type { VisitStore } from '@platform/visit-store';

const nameTyped = (siteUrl: string) => `signup ${siteUrl}`;

export interface CoreSignupCategory {
  readonly name: string;
  readonly fields: SignupProfileField[];
}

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
    form.registerControl(name, new FormControl('', [Validators.required, Validators.maxLength(LONGEST_TITLE)]));
  }
  if (settings.sitepolicy) {
    form.registerControl('policyagreed', new FormControl(false, Validators.requiredTrue));
  }
  form.updateValueAndValidity();
}

/** Fills in what the visitor has typed for this site before they went back or reloaded the page, and keeps what comes. */
export function keepTyped(form: FormRecord, store: VisitStore, siteUrl: string): void {
  const place = nameTyped(siteUrl);
  const typed = JSON.parse(store.get(place) ?? '{}');
  // The fields of the profile bring their controls later, and take the value that is there.
  Object.entries(typed).forEach(([name, value]) => form.registerControl(name, new FormControl()).setValue(value));
  // The editor of long texts tells of no new value, only of its status.
  form.statusChanges.subscribe(() => store.set(place, JSON.stringify({ ...form.value, password: undefined })));
}

/** The site has it. */
export function forgetTyped(store: VisitStore, siteUrl: string): void {
  store.delete(nameTyped(siteUrl));
}

/** Whether a form finds the field by this name, and nothing else. */
export function isFieldName(name: string): boolean {
  return /^\w+$/.test(name) && !(name in {});
}

/** The profile fields by category, both in the order of the site. */
export function formatProfileFieldsForSignup(profileFields: readonly SignupProfileField[]): CoreSignupCategory[] {
  const categories = new Map<number, CoreSignupCategory>();
  for (const field of profileFields) {
    const category = categories.get(field.categoryid) ?? { name: field.categoryname, fields: [] };
    category.fields.push(field);
    categories.set(field.categoryid, category);
  }
  return [...categories.values()];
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
