import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { type CoreLoginStatusResult, CorePasswordReset } from '../password-reset.service';

const CHECK_CODE = 'SMSConfirmPage';
/** Answers whose notice says why there is no new password. */
const PROBLEMS = ['emailpasswordconfirmnotsent', 'emailpasswordconfirmnoemail', 'usererror'];

/** Asks the site for a way to a new password: a code by SMS, or a mail. */
@Component({
  selector: 'page-core-login-forgotten-password',
  imports: [CorePageHeaderComponent, CoreTranslatePipe, IonButton, IonContent],
  templateUrl: './forgotten-password.page.html',
})
export class CoreLoginForgottenPasswordPage {
  readonly siteUrl = input.required<string>();
  readonly username = input('');

  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  private readonly passwords = inject(CorePasswordReset);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);

  protected readonly choices = [
    { field: 'username', label: 'core.login.username' },
    { field: 'email', label: 'core.user.email' },
    { field: 'phone', label: 'core.phone' },
  ] as const;
  /** What to search by. */
  protected readonly field = signal<'username' | 'email' | 'phone'>('username');
  protected readonly value = linkedSignal(this.username);
  protected readonly isPhone = computed(() => this.field() === 'phone');
  protected readonly placeholder = computed(() =>
    this.isPhone() ? 'core.login.phonehint' : 'core.login.usernameoremailhint',
  );

  protected readonly resetPassword = action(async () => {
    const value = this.value();
    if (!value) {
      await this.domUtils.showErrorModal('core.login.usernameoremail', true);
      return;
    }
    const phone = await this.send(value);
    if (phone) {
      // Until that has closed, no second tap gets another code, with which the first one would no longer be good.
      await this.checkCode(phone);
    }
  });

  /** Answers to which phone the site has sent a code. */
  private async send(value: string): Promise<string | undefined> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      return await (this.isPhone() ? this.sendPhoneNumber(value) : this.requestReset(value));
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.cannotconnect', true);
      return undefined;
    } finally {
      loading.dismiss();
    }
  }

  private async sendPhoneNumber(phone: string): Promise<string | undefined> {
    const { status, notice } = await this.passwords.requestPasswordResetWithPhone(this.siteUrl(), phone);
    // The site has found the number.
    if (status === 'phonenofound') {
      return phone;
    }
    void this.domUtils.showAlert(this.lang.instant('core.errorhappened'), notice);
    return undefined;
  }

  private async requestReset(value: string): Promise<string | undefined> {
    const [username, email] = this.field() === 'username' ? [value, ''] : ['', value];
    const answer = await this.passwords.requestPasswordReset(this.siteUrl(), username, email);
    const problem = this.findProblem(answer);
    if (problem !== undefined) {
      void (problem && this.domUtils.showErrorModal(problem));
    } else if (answer.status === 'smssent') {
      return answer.notice;
    } else {
      void this.domUtils.showAlert(this.lang.instant('core.success'), answer.notice);
      await this.nav.pop();
    }
    return undefined;
  }

  /** Empty when the site refuses something that was not asked for. */
  private findProblem({ status, notice, warnings, error }: CoreLoginStatusResult): string | undefined {
    if (status === 'dataerror') {
      return warnings?.find(({ item }) => item === this.field())?.message ?? '';
    }
    return PROBLEMS.includes(status) ? notice : error || undefined;
  }

  /** The user goes back to the credentials with the new password. */
  private async checkCode(phone: string): Promise<void> {
    if (await this.navigation.openModal(CHECK_CODE, { phone, site: this.siteUrl() })) {
      await this.nav.pop();
    }
  }
}
