import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import type { SignupArgs } from '@contract/accounts';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreWSProvider } from '@core/sites/ws.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** The sign-up function confirms an account, too, when all that describes one is empty. */
const EMPTY_ACCOUNT: Omit<SignupArgs, 'phone' | 'otp'> = {
  username: '',
  password: '',
  firstname: '',
  lastname: '',
  email: '',
  city: '',
  country: '',
  recaptchachallengehash: '',
  recaptcharesponse: '',
  customprofilefields: [],
  redirect: '',
};

/** Confirms a new account with a code that the site sends to its phone. Closes with true once that is done. */
@Component({
  selector: 'signup-confirm',
  imports: [CoreCloseButtonComponent, CorePageHeaderComponent, CoreTranslatePipe, IonButton, IonContent],
  templateUrl: './confirm-account.page.html',
  styleUrl: './confirm-account.page.scss',
})
export class SignupConfirmPage {
  /** Missing: the user types it. */
  readonly phoneno = input('');
  readonly siteUrl = input.required<string>();
  /** Where the site has sent its mail about the sign-up. */
  readonly email = input('');

  private readonly modal = inject(CoreModal);
  private readonly ws = inject(CoreWSProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);

  protected readonly phoneNo = linkedSignal(this.phoneno);
  protected readonly confirmCode = signal('');
  /** The phone to which a code is on its way. */
  protected readonly askedPhone = signal('');

  /** Without a code the site is asked for one. */
  protected readonly sendCode = action(async (phone: string, otp: string) => {
    if (!phone) {
      await this.domUtils.showAlertTranslated('core.attention', 'core.login.enterphone');
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      const { success, warnings } = await this.ws.callAjax(
        'auth_email_signup_user',
        { ...EMPTY_ACCOUNT, phone, otp },
        { siteUrl: this.siteUrl() },
      );
      const text = warnings?.[0]?.message;
      if (!success) {
        void this.domUtils.showErrorModalDefault(text, 'core.cannotconnect', true);
        return;
      }
      void this.domUtils.showAlert(this.lang.instant('core.success'), text ?? '');
      if (otp) {
        await this.close(true);
      } else {
        this.askedPhone.set(phone);
      }
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.cannotconnect', true);
    } finally {
      loading.dismiss();
    }
  });

  protected readonly close = action((isConfirmed?: true) => this.modal.close(isConfirmed));
}
