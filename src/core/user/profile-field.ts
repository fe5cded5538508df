import { Component, computed, inject, input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreUserProfileFieldDelegate } from './profile-field-delegate.service';
import type { CoreUserProfileFieldRecord } from './profile-field.records';

/** Shows a profile field that the site has added, or lets the user fill it in. Nothing for a type that the app lacks. */
@Component({
  selector: 'core-user-profile-field',
  imports: [CoreDynamicComponent],
  template: '<core-dynamic-component [component]="component()" [data]="data()" />',
  styles: ':host { display: contents; }',
})
export class CoreUserProfileFieldComponent {
  readonly field = input<CoreUserProfileFieldRecord>();
  readonly edit = input<unknown>(false);
  readonly signup = input<unknown>(false);
  /** Gets a control for the field. */
  readonly form = input<FormGroup>();
  /** How the account is registered that the form is for. */
  readonly registerAuth = input<string>();

  private readonly delegate = inject(CoreUserProfileFieldDelegate);

  protected readonly component = computed(() => {
    const field = this.field();
    return field && this.delegate.getComponent(field);
  });
  protected readonly data = computed(() => ({
    field: this.field(),
    edit: this.edit(),
    signup: this.signup(),
    form: this.form(),
    registerAuth: this.registerAuth(),
  }));
}
