import { Component, type WritableSignal, computed, inject, input, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import type { CoreRecaptchaResult } from './recaptcha-modal';

/** A form field for the question with which a site keeps robots out. */
@Component({
  selector: 'core-recaptcha',
  imports: [CoreTranslatePipe, IonButton],
  template: `
    @if (publicKey()) {
      @if (answer()()) {
        <p class="text-success" role="status">{{ 'core.answered' | translate }}</p>
      } @else {
        <ion-button type="button" expand="block" fill="outline" (click)="answerRecaptcha()">
          {{ 'core.answer' | translate }}
        </ion-button>
      }
      @if (expired()) {
        <p class="text-danger" role="alert">{{ 'core.login.recaptchaexpired' | translate }}</p>
      }
    }
  `,
  styles: `
    .text-success {
      color: var(--good);
    }
    .text-danger {
      color: var(--danger);
    }
  `,
})
export class CoreRecaptchaComponent {
  /** The record that receives the answer, in a signal. */
  readonly model = input.required<object>();
  readonly modelValueName = input('recaptcharesponse');
  readonly publicKey = input<string>();
  /** Where the question comes from before anybody is signed in. */
  readonly siteUrl = input<string>();

  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly sites = inject(CoreSitesProvider);

  protected readonly answer = computed(
    () => (this.model() as Record<string, WritableSignal<string>>)[this.modelValueName()],
  );
  protected readonly expired = signal(false);

  readonly answerRecaptcha = action(async () => {
    if (!this.app.isOnline()) {
      await this.domUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    const siteUrl = this.siteUrl() ?? this.sites.getCurrentSite()?.getURL();
    const src = `${siteUrl}/login/captcha.php?lang=${this.lang.current()}`;
    const result: CoreRecaptchaResult | undefined = await this.navigation.openModal(
      'CoreRecaptchaModal',
      { src },
      { isTall: true },
    );
    if (result) {
      this.answer().set(result.answer ?? '');
      this.expired.set(result.expired ?? false);
    }
  });
}
