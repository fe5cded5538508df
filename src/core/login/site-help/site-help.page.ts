import { Component, inject } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';

/** What helps with connecting to a site. */
@Component({
  selector: 'page-core-login-site-help',
  imports: [CorePageHeaderComponent, CoreCloseButtonComponent, CoreTranslatePipe, CoreFormatTextDirective, IonContent],
  template: `
    <core-page-header>
      {{ 'core.login.help' | translate }}
      <core-close-button end (click)="closeHelp()" />
    </core-page-header>
    <ion-content>
      <core-format-text class="core-column-reading" tabindex="0" [text]="'core.login.helpmelogin' | translate" />
    </ion-content>
  `,
})
export class CoreLoginSiteHelpPage {
  private readonly modal = inject(CoreModal);

  readonly closeHelp = action(() => this.modal.close());
}
