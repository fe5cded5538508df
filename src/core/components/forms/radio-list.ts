import { Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';

export interface CoreRadio {
  readonly value: string;
  readonly text: string;
}

/**
 * The choices of a popover that closes with one of them. The one that is marked already can be chosen, too, and the arrow
 * keys lead from one to the next without a choice.
 */
@Component({
  selector: 'core-radio-list',
  imports: [IonItem, IonRadio, IonRadioGroup],
  template: `
    <ion-radio-group [value]="selected()">
      @for (radio of radios(); track radio.value) {
        <ion-item lines="none">
          <ion-radio
            [value]="radio.value"
            (click)="chosen.emit(radio.value)"
            (keydown.enter)="chosen.emit(radio.value)"
            (keydown.space)="chosen.emit(radio.value)"
          >
            <span>{{ radio.text }}</span>
          </ion-radio>
        </ion-item>
      }
    </ion-radio-group>
  `,
  // A radio that is drawn before its text comes hides the place for it.
  styles: 'ion-radio::part(label) { display: block; white-space: normal }',
})
export class CoreRadioListComponent {
  readonly radios = input.required<readonly CoreRadio[]>();
  /** The value of the one that is marked. */
  readonly selected = input<string>();
  readonly chosen = output<string>();
}
