import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModDataFieldBaseComponent } from './field-base';

/** One of several options, whatever the site's own form shows them as. */
@Component({
  selector: 'addon-mod-data-field-menu',
  imports: [CoreFormatTextDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (isShowOrListMode()) {
      <core-format-text class="core-inline" [text]="value()?.content" />
    } @else {
      <div class="core-field">
        <select [formControl]="control()" [attr.aria-label]="field().name">
          <option value="">{{ 'addon.mod_data.menuchoose' | translate }}</option>
          @for (option of field().options; track $index) {
            <option [value]="option">{{ option }}</option>
          }
        </select>
      </div>
    }
  `,
})
export class AddonModDataFieldMenuComponent extends AddonModDataFieldBaseComponent {}
