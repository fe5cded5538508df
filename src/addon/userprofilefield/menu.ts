import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { AddonUserProfileFieldBase, isForEmployees } from './profile-field-base';

@Component({
  selector: 'addon-user-profile-field-menu',
  imports: [
    CoreFormatTextDirective,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    CoreTranslatePipe,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
  ],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      <core-format-text [text]="field.value" />
    } @else if (edited(); as field) {
      <ion-select
        interface="popover"
        fill="outline"
        labelPlacement="stacked"
        [placeholder]="'core.choosedots' | translate"
        [formControl]="control()"
      >
        <span slot="label" [core-mark-required]="field.required">{{ field.name }}</span>
        <ion-select-option value="">{{ 'core.choosedots' | translate }}</ion-select-option>
        @for (option of field.options; track option) {
          <ion-select-option [value]="option">{{ option }}</ion-select-option>
        }
      </ion-select>
      <core-input-errors [control]="control()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldMenuComponent extends AddonUserProfileFieldBase {
  protected override readonly isMeant = isForEmployees;
}
