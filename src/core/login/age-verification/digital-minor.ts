import { Component, inject, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { IonButton } from '@ionic/angular/ion-button';

/** Tells a digital minor whom to ask for an account. */
@Component({
  selector: 'core-login-digital-minor',
  imports: [CoreTranslatePipe, IonButton],
  template: `
    @if (siteName()) {
      <h1>{{ siteName() }}</h1>
    }
    <h2>{{ 'core.considereddigitalminor' | translate }}</h2>
    <p>{{ 'core.digitalminor_desc' | translate }}</p>
    @if (supportName()) {
      <p>{{ supportName() }}</p>
    }
    @if (supportEmail()) {
      <p>{{ supportEmail() }}</p>
    }
    @if (!supportName() && !supportEmail()) {
      <ion-button expand="block" (click)="showContactOnSite()">{{ 'core.openinbrowser' | translate }}</ion-button>
    }
  `,
  styleUrl: '../login.scss',
  host: { class: 'core-form' },
})
export class CoreLoginDigitalMinor {
  readonly siteUrl = input.required<string>();
  readonly siteName = input<string>();
  readonly supportName = input<string>();
  readonly supportEmail = input<string>();

  private readonly utils = inject(CoreUtilsProvider);

  protected readonly showContactOnSite = action(() =>
    this.utils.openInBrowser(`${this.siteUrl()}/login/verify_age_location.php`),
  );
}
