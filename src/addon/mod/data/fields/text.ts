import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A line of text, or a number. Other fields are searched by a line of text, too. */
@Component({
  selector: 'addon-mod-data-field-text',
  imports: [CoreFormatTextDirective, ReactiveFormsModule],
  template: `
    @if (isShowOrListMode()) {
      <core-format-text class="core-inline" [text]="value()?.content" />
    } @else {
      <div class="core-field">
        <input
          [type]="field().type === 'number' ? 'number' : 'text'"
          [formControl]="control()"
          [placeholder]="field().name"
          [attr.aria-label]="field().name"
        />
      </div>
    }
  `,
})
export class AddonModDataFieldTextComponent extends AddonModDataFieldBaseComponent {}
