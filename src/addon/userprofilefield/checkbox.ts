/*
 * Shows a yes-or-no profile field as a translated word, or as a box to tick in a form. The base
 * class chooses between the two and registers the control.
 */
import { Component, computed, inject } from '@angular/core';
import { ReactiveFormsModule, type ValidatorFn, Validators } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreUtilsProvider } from '@core/services/utils.service';
import type { CoreUserProfileFieldRecord } from '@core/user/profile-field.records';
import { AddonUserProfileFieldBase } from './profile-field-base';

@Component({
  selector: 'addon-user-profile-field-checkbox',
  imports: [CoreInputErrorsComponent, CoreMarkRequiredDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      <p>{{ answer() | translate }}</p>
    } @else if (edited(); as field) {
      <div class="core-choices">
        <label>
          <input type="checkbox" [formControl]="control()" />
          <span [core-mark-required]="field.required">{{ field.name }}</span>
        </label>
      </div>
      <core-input-errors [control]="control()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldCheckboxComponent extends AddonUserProfileFieldBase {
  /**
   * The base class has this service in a private field, which a subclass can neither read nor
   * declare again.
   */
  private readonly values = inject(CoreUtilsProvider);

  protected override readonly initialValue = false;
  /**
   * A missing value reads as yes; '0' reads as no.
   */
  protected readonly answer = computed(() => (this.values.isFalseOrZero(this.field()?.value) ? 'core.no' : 'core.yes'));

  protected override getValidators(field: CoreUserProfileFieldRecord): ValidatorFn[] {
    // Validators.required accepts false as a value, so an unticked box would pass it. The base
    // list only tells whether the field is required.
    return super.getValidators(field).length ? [Validators.requiredTrue] : [];
  }
}
