import { FormControl, Validators } from '@angular/forms';

/** Scripts of plug-ins cannot import what they need to take part in a form of the app. */
export function makeControl(value: unknown, isRequired = false): FormControl {
  return new FormControl(value, isRequired ? Validators.required : null);
}
