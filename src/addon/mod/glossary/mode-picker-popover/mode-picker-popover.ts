import { Component, inject, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePopover } from '@core/navigation/popover';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import type { AddonModGlossaryBrowseMode } from '../browse-modes';

/** Lets the user choose how to browse. The popover closes with the key of the mode. */
@Component({
  selector: 'addon-mod-glossary-mode-picker-popover',
  imports: [CoreTranslatePipe, IonItem, IonRadio, IonRadioGroup],
  template: `
    <ion-radio-group [value]="selectedMode()" (ionChange)="modePicked($event.detail.value)">
      @for (mode of modes(); track mode.key) {
        <ion-item lines="none">
          <ion-radio [value]="mode.key">{{ mode.langkey | translate }}</ion-radio>
        </ion-item>
      }
    </ion-radio-group>
  `,
  // A radio that is drawn before its text comes hides the place for it.
  styles: 'ion-radio::part(label) { display: block; white-space: normal }',
})
export class AddonModGlossaryModePickerPopoverComponent {
  readonly modes = input.required<readonly AddonModGlossaryBrowseMode[]>();
  readonly selectedMode = input.required<string>();

  private readonly popover = inject(CorePopover);

  protected async modePicked(key: string): Promise<void> {
    await this.popover.close(key);
  }
}
