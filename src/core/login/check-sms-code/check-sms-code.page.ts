import {
  Component,
  ElementRef,
  Injector,
  OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import {
  type AbstractControl,
  FormBuilder,
  ReactiveFormsModule,
  type ValidationErrors,
  Validators,
} from '@angular/forms';
import type { SignupSettings } from '@contract/accounts';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreWSProvider } from '@core/sites/ws.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CorePasswordReset } from '../password-reset.service';

const validPassword = Validators.compose([Validators.required, Validators.minLength(8)])!;

/** Takes the code that the site sent by SMS, then a new password. Closes with true once the password is changed. */
@Component({
  selector: 'sms-confirm',
  imports: [
    CoreCloseButtonComponent,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    CorePageHeaderComponent,
    CoreShowPasswordComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    ReactiveFormsModule,
  ],
  templateUrl: './check-sms-code.page.html',
  styleUrl: './check-sms-code.page.scss',
})
export class SMSConfirmPage implements OnInit {
  readonly phone = input.required<string>();
  readonly site = input.required<string>();

  private readonly modal = inject(CoreModal);
  private readonly ws = inject(CoreWSProvider);
  private readonly passwords = inject(CorePasswordReset);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('SMSConfirmPage');
  private readonly slides = viewChild.required<ElementRef<HTMLElement>>('slides');

  /** All but the last four digits are hidden. */
  protected readonly hintPhone = computed(() => this.phone().slice(0, -4).replace(/\d/g, '*') + this.phone().slice(-4));
  /** The slide in view. Nothing may get the focus in the other one, which would come back with it. */
  protected readonly slide = signal(0);
  protected readonly confirmCode = signal('');
  /** Whose password is changed. Until the site has told there is no second slide to swipe to. */
  protected readonly userId = signal<number | undefined>(undefined);
  protected readonly settings = signal<SignupSettings | undefined>(undefined);
  /** Why there are no settings. */
  protected readonly settingsProblem = signal('');

  protected readonly pwChangeForm = inject(FormBuilder).nonNullable.group({
    password: ['', validPassword],
    cPassword: ['', matchPassword],
  });
  protected readonly passwordErrors = { required: this.lang.instant('core.login.passwordrequired') };
  protected readonly canChange = signal(false);
  protected readonly isDifferent = signal(false);

  constructor() {
    const { password, cPassword } = this.pwChangeForm.controls;
    password.valueChanges.subscribe(() => cPassword.updateValueAndValidity());
    this.pwChangeForm.valueChanges.subscribe(() => {
      this.canChange.set(this.pwChangeForm.valid);
      this.isDifferent.set(cPassword.value !== '' && cPassword.hasError('MatchPassword'));
    });
  }

  async ngOnInit(): Promise<void> {
    await this.loadSettings();
  }

  protected readonly sendCode = action(async () => {
    await this.work(async () => {
      const { status, notice } = await this.passwords.requestCheckOTP(this.site(), this.phone(), this.confirmCode());
      if (status !== 'codefound') {
        void this.domUtils.showAlert(this.lang.instant('core.errorhappened'), notice);
        return;
      }
      const { userid } = Object(this.textUtils.parseJSON(notice)) as { userid?: unknown };
      if (typeof userid !== 'number') {
        this.logger.warn('The site found the code, but did not say whose it is');
        return;
      }
      this.userId.set(userid);
      if (!this.settings()) {
        await this.loadSettings();
      }
      this.showSlide(1);
    });
  });

  protected readonly changePassword = action(async (userId: number) => {
    await this.work(async () => {
      const { password } = this.pwChangeForm.getRawValue();
      const { status, notice } = await this.passwords.changeNewPassword(this.site(), userId, password, this.phone());
      const isChanged = status === 'changepassword';
      void this.domUtils.showAlert(this.lang.instant(isChanged ? 'core.succeeded' : 'core.errorhappened'), notice);
      if (isChanged) {
        await this.close(true);
      }
    });
  });

  protected showSlide(index: number): void {
    this.slide.set(index);
    const scroll = () =>
      this.slides().nativeElement.children[index].scrollIntoView({ block: 'nearest', inline: 'start' });
    afterNextRender(scroll, { injector: this.injector });
  }

  /** A swipe counts once it has come to rest. */
  protected slidesMoved(): void {
    const { scrollLeft, clientWidth } = this.slides().nativeElement;
    // Negative where one reads from right to left.
    const distance = Math.abs(scrollLeft);
    const index = Math.round(distance / clientWidth);
    if (Math.abs(distance - index * clientWidth) < 1) {
      this.slide.set(index);
    }
  }

  protected readonly close = action((isChanged?: true) => this.modal.close(isChanged));

  private async loadSettings(): Promise<void> {
    try {
      this.settings.set(await this.ws.callAjax('auth_email_get_signup_settings', {}, { siteUrl: this.site() }));
    } catch (error) {
      this.settingsProblem.set(this.getText(error));
    }
  }

  /** Blocks the screen until it is done. */
  private async work(task: () => Promise<void>): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await task();
    } catch (error) {
      void this.domUtils.showAlert(this.lang.instant('core.errorhappened'), this.getText(error));
    } finally {
      loading.dismiss();
    }
  }

  private getText(error: unknown): string {
    return (
      this.textUtils.cleanTags(error instanceof CoreError ? error.error : '') || this.lang.instant('core.cannotconnect')
    );
  }
}

/** The second password is the first one again. */
function matchPassword(control: AbstractControl<string>): ValidationErrors | null {
  const isSame = control.value === control.parent?.get('password')?.value;
  return isSame ? validPassword(control) : { MatchPassword: true };
}
