import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { addIcons } from 'ionicons';
import { arrowBack } from 'ionicons/icons';
import { CoreNavController } from './nav-controller';

addIcons({ 'arrow-back': arrowBack });

/** Stands at the start of a page's header; there only when the page has one below it. */
@Component({
  selector: 'core-back-button',
  imports: [CoreTranslatePipe, IonButton, IonIcon],
  template: `
    @if (nav.canGoBack()) {
      <ion-button fill="clear" [attr.aria-label]="'core.back' | translate" (click)="nav.pop()">
        <ion-icon slot="icon-only" name="arrow-back" aria-hidden="true" />
      </ion-button>
    }
  `,
})
export class CoreBackButtonComponent {
  protected readonly nav = inject(CoreNavController);
}
