import { Directive, ElementRef, inject, input } from '@angular/core';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** A link that opens beside the app or, with `capture`, in a page of the app when there is one for it. */
@Directive({ selector: '[core-link]', host: { '(click)': 'open($event)' } })
export class CoreLinkDirective {
  readonly capture = input<unknown>(false);
  readonly inApp = input<unknown>(false);
  /** "no": the address opens without signing in to the current site. */
  readonly autoLogin = input<string | undefined>(undefined, { alias: 'auto-login' });

  private readonly link: Element = inject(ElementRef).nativeElement;
  private readonly opener = inject(CoreLinkOpener);
  private readonly utils = inject(CoreUtilsProvider);
  private readonly navCtrl = inject(CoreNavController, { optional: true }) ?? undefined;

  protected open(tap: Event): void {
    this.opener.follow(this.link, tap, {
      capture: this.utils.isTrueOrOne(this.capture()),
      inApp: this.utils.isTrueOrOne(this.inApp()),
      autoLogin: this.autoLogin() !== 'no',
      navCtrl: this.navCtrl,
    });
  }
}
