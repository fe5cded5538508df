import { Component, DestroyRef, ElementRef, OnInit, computed, inject, input, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import type { SignupArgs, SignupSettings } from '@contract/accounts';
import type { PublicConfig } from '@contract/site';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRecaptchaComponent } from '@core/components/recaptcha/recaptcha';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserProfileFieldComponent } from '@core/user/profile-field';
import { CoreUserProfileFieldDelegate } from '@core/user/profile-field-delegate.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { VisitStore } from '@platform/visit-store';
import { CoreLoginAgeVerification } from '../age-verification/age-verification';
import { CoreLoginDigitalMinor } from '../age-verification/digital-minor';
import { CoreBrowserSignIn } from '../browser-sign-in.service';
import { CoreLoginHelperProvider } from '../login-helper.service';
import {
  type CoreSignupCategory,
  completeSignupForm,
  createSignupForm,
  forgetTyped,
  formatProfileFieldsForSignup,
  isFieldName,
  keepTyped,
  markProfileFields,
} from './signup-form';

const WRONG_CAPTCHA = 'incorrect-captcha-sol';
/** The profile field that holds the phone number. */
const PHONE = 'profile_field_Contact';

/** Creates an account, which the new user confirms on the next page. */
@Component({
  selector: 'page-core-login-email-signup',
  imports: [
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreInputErrorsComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreLoginAgeVerification,
    CoreLoginDigitalMinor,
    CoreMarkRequiredDirective,
    CorePageHeaderComponent,
    CoreRecaptchaComponent,
    CoreRefresherComponent,
    CoreShowPasswordComponent,
    CoreTranslatePipe,
    CoreUserProfileFieldComponent,
    IonButton,
    IonContent,
    ReactiveFormsModule,
  ],
  templateUrl: './email-signup.page.html',
  styleUrls: ['../login.scss', './email-signup.page.scss'],
})
export class CoreLoginEmailSignupPage implements OnInit {
  readonly siteUrl = input.required<string>();

  private readonly browserSignIn = inject(CoreBrowserSignIn);
  private readonly client = inject(CoreSiteClient);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly lang = inject(CoreLangProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly profileFields = inject(CoreUserProfileFieldDelegate);
  private readonly sites = inject(CoreSitesProvider);
  private readonly visit = inject(VisitStore);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);

  protected readonly settingsLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.fetchData());
  protected readonly siteConfig = signal<PublicConfig | undefined>(undefined);
  protected readonly settings = signal<SignupSettings | undefined>(undefined);
  protected readonly categories = signal<readonly CoreSignupCategory[]>([]);
  protected readonly countries = signal<Readonly<Record<string, string>>>({});
  /** Whether the visitor has to tell age and country first. */
  protected readonly ageDigitalConsentVerification = signal(false);
  protected readonly isMinor = signal(false);

  protected readonly ageVerificationForm = { age: signal(''), country: signal('') };
  protected readonly signupForm = createSignupForm();
  protected readonly captcha = { recaptcharesponse: signal('') };
  protected readonly errors = computed(() => ({
    username: { required: this.lang.instant('core.login.usernamerequired') },
    password: { required: this.lang.instant('core.login.passwordrequired') },
    email2: { pattern: this.lang.instant('core.login.emailnotmatch') },
    policy: { required: this.lang.instant('core.login.policyagree') },
  }));
  protected readonly nameFields = computed(() =>
    this.settings()?.namefields.map((name) => ({
      name,
      label: this.findText(`core.user.${name}`) ?? `${this.lang.instant('core.name')} (${name})`,
      errors: { required: this.findText(`core.login.missing${name}`) ?? '' },
    })),
  );

  /** Where the site's mail leads. The same for each try, since an earlier one may have made the account. */
  private redirect?: string;

  async ngOnInit(): Promise<void> {
    await this.fetchData();
    this.settingsLoaded.set(true);
  }

  async refreshSettings(refresher: CoreRefresher): Promise<void> {
    await this.fetchData();
    await refresher.complete();
  }

  readonly showAuthInstructions = action(async () => {
    const title = this.lang.instant('core.login.instructions');
    await this.textUtils.expandText(title, this.siteConfig()?.authinstructions ?? '');
  });

  readonly create = action(async () => {
    Object.values(this.signupForm.controls).forEach((control) => control.markAsDirty());
    const isUnanswered = this.settings()?.recaptchapublickey && !this.captcha.recaptcharesponse();
    if (this.signupForm.invalid || isUnanswered) {
      if (!this.domUtils.scrollToInputError(this.element)) {
        void this.domUtils.showErrorModal('core.errorinvalidform', true);
      }
      return;
    }
    const account = await this.send();
    if (account && (await this.confirm(account))) {
      await this.nav.remove(this.page);
    }
  });

  /** A site can ask for names that the app has no words for. */
  private findText(key: string): string | undefined {
    const text = this.lang.instant(key);
    return text === key ? undefined : text;
  }

  protected ageVerified(isMinor: boolean): void {
    this.isMinor.set(isMinor);
    this.ageDigitalConsentVerification.set(isMinor);
  }

  /** Nothing changes on the screen before all is there, so that a failed refresh leaves the form as it was. */
  private async fetchData(): Promise<void> {
    try {
      const config = await this.sites.getSitePublicConfig(this.siteUrl());
      if (config.registerauth !== 'email' || this.loginHelper.isEmailSignupDisabled(config)) {
        await this.leaveClosedSignup();
        return;
      }
      const asksAge = config.agedigitalconsentverification ?? (await this.isAgeAsked());
      const [settings, countries] = await Promise.all([
        this.client.callOpen(this.siteUrl(), 'auth_email_get_signup_settings', {}),
        this.utils.getCountryList(),
      ]);
      this.reading.succeeded();
      this.siteConfig.set(config);
      this.countries.set(countries);
      this.ageDigitalConsentVerification.set(asksAge);
      this.ageVerificationForm.country.update((chosen) => chosen || config.country || settings.country || '');
      this.showSettings(settings);
    } catch (error) {
      this.reading.failed(error, 'core.whoops');
    }
  }

  private async leaveClosedSignup(): Promise<void> {
    if (this.destroyRef.destroyed) {
      return;
    }
    const way = this.lang.instant('core.login.auth_email');
    void this.domUtils.showErrorModal(this.lang.instant('core.login.signupplugindisabled', { $a: way }));
    await this.nav.remove(this.page);
  }

  /** A site that cannot tell does not ask. */
  private async isAgeAsked(): Promise<boolean> {
    const name = 'core_auth_is_age_digital_consent_verification_enabled';
    return this.client.callOpen(this.siteUrl(), name, {}).then(
      ({ status }) => status,
      () => false,
    );
  }

  private showSettings(answer: SignupSettings): void {
    const settings = { ...answer, namefields: answer.namefields.filter(isFieldName) };
    const categories = formatProfileFieldsForSignup(settings.profilefields);
    markProfileFields(categories[0]?.fields ?? []);
    completeSignupForm(this.signupForm, settings);
    if (!this.settings()) {
      keepTyped(this.signupForm, this.visit, this.siteUrl());
    }
    this.categories.set(categories);
    this.captcha.recaptcharesponse.set('');
    this.settings.set(settings);
  }

  /** Answers what was sent once the site has made the account. */
  private async send(): Promise<SignupArgs | undefined> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      const account = await this.collectAccount();
      const { success, warnings } = await this.client.callOpen(this.siteUrl(), 'auth_email_signup_user', account);
      if (success) {
        forgetTyped(this.visit, this.siteUrl());
        return account;
      }
      this.showRefusal(warnings[0]?.message);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.login.usernotaddederror', true);
    } finally {
      loading.dismiss();
    }
    return undefined;
  }

  private async collectAccount(): Promise<SignupArgs> {
    const { username, password, firstname, lastname, email, city, country } = this.signupForm.value;
    const siteUrl = this.siteUrl();
    const launchUrl = this.siteConfig()?.launchurl;
    const service = this.sites.determineService(siteUrl);
    const fields = this.settings()!.profilefields;
    this.redirect ??= this.browserSignIn.prepareForSSOLogin({ siteUrl, service, launchUrl });
    return {
      username: username.trim().toLowerCase(),
      password,
      firstname: this.textUtils.cleanTags(firstname ?? ''),
      lastname: this.textUtils.cleanTags(lastname ?? ''),
      email: email.trim(),
      city: this.textUtils.cleanTags(city),
      country,
      customprofilefields: await this.profileFields.getDataForFields(fields, true, '', this.signupForm.value),
      phone: '',
      otp: '',
      redirect: this.redirect,
      recaptcharesponse: this.captcha.recaptcharesponse() || undefined,
    };
  }

  private showRefusal(message?: string): void {
    if (message === WRONG_CAPTCHA) {
      // The question shows again.
      this.captcha.recaptcharesponse.set('');
      void this.domUtils.showErrorModal('core.login.recaptchaincorrect', true);
    } else {
      void this.domUtils.showErrorModalDefault(message, 'core.login.usernotaddederror', true);
    }
  }

  /** Answers whether the user has confirmed the account. */
  private async confirm({ customprofilefields, email }: SignupArgs): Promise<boolean> {
    const phoneno = customprofilefields.findLast(({ name }) => name === PHONE)?.value ?? '';
    const params = { phoneno, siteUrl: this.siteUrl(), email };
    const isDone: true | undefined = await this.navigation.openModal('SignupConfirmPage', params);
    return isDone ?? false;
  }
}
