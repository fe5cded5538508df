import { Component, type WritableSignal, computed, inject, input, output } from '@angular/core';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreNumberFieldDirective } from '@core/directives/number-field';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isNumber } from '@core/services/typed-numbers';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { IonButton } from '@ionic/angular/ion-button';

export interface CoreAgeVerificationForm {
  readonly age: WritableSignal<string>;
  /** Code of the country. */
  readonly country: WritableSignal<string>;
}

/** Asks for age and country, and the site whether they make the visitor a digital minor. */
@Component({
  selector: 'core-login-age-verification',
  imports: [CoreMarkRequiredDirective, CoreNumberFieldDirective, CoreTranslatePipe, IonButton],
  templateUrl: './age-verification.html',
  styleUrl: '../login.scss',
})
export class CoreLoginAgeVerification {
  readonly siteUrl = input.required<string>();
  readonly form = input.required<CoreAgeVerificationForm>();
  /** Names by code. */
  readonly countries = input.required<Readonly<Record<string, string>>>();
  /** Whether the visitor is a minor. */
  readonly verified = output<boolean>();

  private readonly client = inject(CoreSiteClient);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  protected readonly countriesKeys = computed(() => Object.keys(this.countries()));
  protected readonly isValid = computed(() => {
    const { age, country } = this.form();
    return isNumber(age()) && Number(age()) >= 0 && !!country();
  });

  readonly verifyAge = action(async () => {
    if (!this.isValid()) {
      await this.domUtils.showErrorModal('core.errorinvalidform', true);
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      const { age, country } = this.form();
      const answers = { age: Math.trunc(Number(age())), country: country() };
      const { status } = await this.client.callOpen(this.siteUrl(), 'core_auth_is_minor', answers);
      this.verified.emit(status);
    } catch {
      void this.domUtils.showErrorModal('core.login.ageproblem', true);
    } finally {
      loading.dismiss();
    }
  });
}
