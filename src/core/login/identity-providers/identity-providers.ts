import { Component, input, output } from '@angular/core';
import type { IdentityProvider } from '@contract/site';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';

/** The other places where the site lets its users sign in. */
@Component({
  selector: 'core-login-identity-providers',
  imports: [CoreTranslatePipe, IonItem, IonLabel, IonList, IonListHeader],
  template: `
    @if (providers().length) {
      <ion-list>
        <ion-list-header>
          <ion-label>{{ 'core.login.potentialidps' | translate }}</ion-label>
        </ion-list-header>
        @for (provider of providers(); track provider.id) {
          <ion-item button [title]="provider.name" (click)="chosen.emit(provider)">
            <img slot="start" width="24" height="24" [src]="provider.iconurl" alt="" />
            <ion-label>{{ provider.name }}</ion-label>
          </ion-item>
        }
      </ion-list>
    }
  `,
})
export class CoreLoginIdentityProviders {
  readonly providers = input.required<readonly IdentityProvider[]>();
  readonly chosen = output<IdentityProvider>();
}
