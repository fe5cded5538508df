import { Component, inject, input } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** Explains why the site could not be connected to. */
@Component({
  selector: 'page-core-login-site-error',
  imports: [
    CoreCloseButtonComponent,
    CoreFormatTextDirective,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './site-error.page.html',
})
export class CoreLoginSiteErrorPage {
  /** The address that was tried. */
  readonly siteUrl = input.required<string>();
  /** The failure, which may hold markup. */
  readonly issue = input<string>();
  /** The site itself says why, and perhaps when it is back: there is nothing to look for on this side. */
  readonly isMaintenance = input(false);

  private readonly modal = inject(CoreModal);

  readonly closeModal = action(() => this.modal.close());
}
