import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreNumberFieldDirective } from '@core/directives/number-field';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A line of text, or a number. Other fields are searched by a line of text, too. */
@Component({
  selector: 'addon-mod-data-field-text',
  imports: [CoreFormatTextDirective, CoreInputErrorsComponent, CoreNumberFieldDirective, ReactiveFormsModule],
  template: `
    @if (isShowOrListMode()) {
      <core-format-text class="core-inline" [text]="value()?.content" />
    } @else {
      <div class="core-field">
        @if (field().type === 'number') {
          <input core-number [formControl]="control()" [placeholder]="field().name" [attr.aria-label]="field().name" />
        } @else {
          <input [formControl]="control()" [placeholder]="field().name" [attr.aria-label]="field().name" />
        }
      </div>
      <core-input-errors [control]="control()" />
    }
  `,
})
export class AddonModDataFieldTextComponent extends AddonModDataFieldBaseComponent {}
