/*
 * Shows a text field of a user profile, or an input for it in a form.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule, type ValidatorFn, Validators } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreHalfTypedDirective } from '@core/directives/half-typed';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import type { CoreUserProfileFieldRecord } from '@core/user/profile-field.records';
import { AddonUserProfileFieldBase, isForEmployees } from './profile-field-base';

/**
 * bdi keeps a value in a right-to-left script from reordering the text around it. A maxlength of 0
 * becomes null, which removes the attribute.
 */
@Component({
  selector: 'addon-user-profile-field-text',
  imports: [CoreHalfTypedDirective, CoreInputErrorsComponent, CoreMarkRequiredDirective, ReactiveFormsModule],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      <bdi>{{ field.value }}</bdi>
    } @else if (edited(); as field) {
      <label class="core-field">
        <span [core-mark-required]="field.required">{{ field.name }}</span>
        <input
          [type]="field.inputType || 'text'"
          [attr.maxlength]="field.maxlength || null"
          [formControl]="control()"
        />
      </label>
      <core-input-errors [control]="control()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldTextComponent extends AddonUserProfileFieldBase {
  /**
   * A field that is not meant still gets its control from the base class, so its value is sent
   * without being drawn.
   */
  protected override readonly isMeant = isForEmployees;

  protected override getValidators(field: CoreUserProfileFieldRecord): ValidatorFn[] {
    const validators = super.getValidators(field);
    // The attribute limits typing only, while a value set by code can be longer: with 5, '123456'
    // is invalid and '12345' is valid.
    return field.maxlength ? [...validators, Validators.maxLength(field.maxlength)] : validators;
  }
}
