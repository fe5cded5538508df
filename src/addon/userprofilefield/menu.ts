/*
 * Shows the chosen option of a menu field, or a select with the field's options in a form.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonUserProfileFieldBase, isForEmployees } from './profile-field-base';

/**
 * ngValue puts a real null in the control, the same as the starting value of the base class. So
 * the dots are selected at first, and a required field refuses them.
 */
@Component({
  selector: 'addon-user-profile-field-menu',
  imports: [CoreInputErrorsComponent, CoreMarkRequiredDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      {{ field.value }}
    } @else if (edited(); as field) {
      <label class="core-field">
        <span [core-mark-required]="field.required">{{ field.name }}</span>
        <select [formControl]="control()">
          <option [ngValue]="null">{{ 'core.choosedots' | translate }}</option>
          @for (option of field.options; track option) {
            <option [value]="option">{{ option }}</option>
          }
        </select>
      </label>
      <core-input-errors [control]="control()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldMenuComponent extends AddonUserProfileFieldBase {
  /**
   * The base class reads this within its computed signals, which run after construction, so the
   * override is already in place.
   */
  protected override readonly isMeant = isForEmployees;
}
