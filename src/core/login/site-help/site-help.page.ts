import { Component, inject } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';

addIcons({ close });

/** What helps with connecting to a site. */
@Component({
  selector: 'page-core-login-site-help',
  imports: [
    CoreTranslatePipe,
    CoreFormatTextDirective,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ 'core.login.help' | translate }}</ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="closeHelp()">
            <ion-icon slot="icon-only" name="close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <core-format-text [text]="'core.login.helpmelogin' | translate" />
    </ion-content>
  `,
})
export class CoreLoginSiteHelpPage {
  private readonly modal = inject(CoreModal);

  async closeHelp(): Promise<void> {
    await this.modal.close();
  }
}
