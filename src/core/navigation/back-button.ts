import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from './nav-controller';

/** Stands at the start of a page's header; there only when the page has one below it. */
@Component({
  selector: 'core-back-button',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    @if (nav.canGoBack()) {
      <ion-button fill="clear" [attr.aria-label]="'core.back' | translate" (click)="nav.pop()">
        <core-icon slot="icon-only" name="arrow-back" />
      </ion-button>
    }
  `,
})
export class CoreBackButtonComponent {
  protected readonly nav = inject(CoreNavController);
}
