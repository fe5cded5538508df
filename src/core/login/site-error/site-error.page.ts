import { Component, inject, input } from '@angular/core';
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

/** Explains why the site could not be connected to. */
@Component({
  selector: 'page-core-login-site-error',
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
  templateUrl: './site-error.page.html',
})
export class CoreLoginSiteErrorPage {
  /** The address that was tried. */
  readonly siteUrl = input.required<string>();
  /** The failure, which may hold markup. */
  readonly issue = input<string>();

  private readonly modal = inject(CoreModal);

  async closeModal(): Promise<void> {
    await this.modal.close();
  }
}
