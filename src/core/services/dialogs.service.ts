import { Injectable, Injector, inject } from '@angular/core';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreBackButton, MAY_LEAVE } from '@core/navigation/back-button.service';
import type { AlertButton } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { CoreTextUtilsProvider } from './text-utils.service';

const CONFIRMED = 'confirmed';
/** In milliseconds. Browsers take a longer wait for none. */
const LONGEST_WAIT = 2 ** 31 - 1;

/** How a question differs from the usual one. */
export interface CoreQuestionOptions {
  /** What the button says that declines. */
  readonly declineText?: string;
  /** Something is lost for good when the user agrees. */
  readonly isLoss?: boolean;
  /** Milliseconds after which the question closes by itself, unless it is 0. */
  readonly closeAfter?: number;
}

/** What the dialogs look like. Texts may hold markup; it is cleaned. */
@Injectable({ providedIn: 'root' })
export class CoreDialogs {
  private readonly backButton = inject(CoreBackButton);
  private readonly alerts = inject(AlertController);
  private readonly loadings = inject(LoadingController);
  private readonly lang = inject(CoreLangProvider);
  private readonly injector = inject(Injector);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /** Resolves when the dialog is closed, which it does by itself after `closeAfter` milliseconds, unless that is 0. */
  async inform(title: string, text: string, closeAfter = 0): Promise<void> {
    await this.openAlert(title, text, [{ text: this.lang.instant('core.ok') }], closeAfter);
  }

  /** Whether the user confirms. `confirmText` says what happens then. */
  async ask(
    text: string,
    title = '',
    confirmText = this.lang.instant('core.proceed'),
    { declineText = this.lang.instant('core.cancel'), isLoss = false, closeAfter = 0 }: CoreQuestionOptions = {},
  ): Promise<boolean> {
    const buttons = [
      { text: declineText, role: 'cancel' },
      { text: confirmText, role: CONFIRMED, cssClass: isLoss ? 'core-loss' : '' },
    ];
    return (await this.openAlert(title, text, buttons, closeAfter)) === CONFIRMED;
  }

  /** The name of the answer that the user taps, or how else the dialog was closed. */
  choose(title: string, text: string, answers: Readonly<Record<string, string>>): Promise<unknown> {
    const buttons = Object.entries(answers).map(([role, answer]) => ({ role, text: answer }));
    return this.openAlert(title, text, buttons);
  }

  /**
   * Blocks the screen until `done` is aborted, which may already have happened. Resolves when it is free again. With
   * `mayLeave` the back button still leaves the page.
   */
  async block(text: string, done: AbortSignal, place?: Comment, mayLeave = false): Promise<void> {
    // With `keyboardClose` Ionic takes the focus once the indicator has faded in, and again when it goes: from a field in
    // which the user may be typing by then.
    const loading = await this.loadings.create({
      message: await this.textUtils.formatText(text),
      keyboardClose: false,
      cssClass: mayLeave ? MAY_LEAVE : '',
    });
    place?.replaceWith(loading);
    if (done.aborted) {
      loading.remove();
      return;
    }
    const gone = loading.onDidDismiss();
    done.addEventListener('abort', () => void loading.dismiss());
    await loading.present();
    if (document.activeElement === document.body) {
      loading.focus();
    }
    await gone;
  }

  /** Resolves when the dialog is closed, with the role of the button that was pressed. */
  private async openAlert(header: string, text: string, buttons: AlertButton[], closeAfter = 0): Promise<unknown> {
    const alert = await this.alerts.create({
      header,
      message: await this.textUtils.formatText(this.keepLines(text)),
      buttons,
      htmlAttributes: header ? {} : { 'aria-label': this.textUtils.cleanTags(text) },
    });
    alert.addEventListener('click', (tap) => this.followLink(alert, tap));
    const closed = alert.onWillDismiss();
    this.backButton.opened();
    await alert.present();
    const timer = closeAfter && setTimeout(() => void alert.dismiss(), Math.min(closeAfter, LONGEST_WAIT));
    const { role } = await closed;
    clearTimeout(timer);
    return role;
  }

  /** The page that a link opens would lie under the dialog. Only links need the databases; errors show without them. */
  private followLink(alert: HTMLIonAlertElement, tap: Event): void {
    const link = (tap.target as Element).closest(':any-link');
    if (link) {
      this.injector.get(CoreLinkOpener).follow(link, tap, { capture: true, autoLogin: true });
      void alert.dismiss();
    }
  }

  /** Line breaks between tags only lay out the markup. */
  private keepLines(text: string): string {
    return text.replace(/(?<!>)\n|\n(?!<)/g, '<br>');
  }
}
