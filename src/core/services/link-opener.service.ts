import { DOCUMENT, Injectable, inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';

export interface CoreLinkOptions {
  /** The pages of the app come first. */
  readonly capture?: boolean;
  readonly inApp?: boolean;
  /** Whether the user is signed in at addresses of the current site. */
  readonly autoLogin?: boolean;
  /** Where the pages of the app open. */
  readonly navCtrl?: CoreNavController;
}

/** The device has apps of its own for them, and the browser opens these. */
const DEVICE_SCHEMES = ['mailto', 'tel', 'geo'];

/** Opens tapped links beside the app or in its pages. The browser itself would put them in the app's place. */
@Injectable({ providedIn: 'root' })
export class CoreLinkOpener {
  private readonly contentLinks = inject(CoreContentLinksHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);
  private readonly document = inject(DOCUMENT);

  /** Whatever lies around the link does not hear of the tap. */
  follow(link: Element, tap: Event, options: CoreLinkOptions = {}): void {
    const address = link.getAttribute('href') ?? link.getAttribute('xlink:href') ?? '';
    tap.stopPropagation();
    if (DEVICE_SCHEMES.includes(this.urlUtils.getUrlScheme(address) ?? '')) {
      return;
    }
    tap.preventDefault();
    if (address.startsWith('#')) {
      this.scrollTo(address.slice(1), link);
    } else {
      void this.open(address, options);
    }
  }

  private async open(address: string, { capture, inApp, autoLogin, navCtrl }: CoreLinkOptions): Promise<void> {
    const site = this.sites.getCurrentSite();
    const url = site ? new URL(address, `${site.getURL()}/`).href : address;
    if (!this.urlUtils.isHttpURL(url)) {
      return;
    }
    try {
      if (capture && (await this.contentLinks.handleLink(url, navCtrl))) {
        return;
      }
      if (inApp) {
        this.utils.openInApp(url);
      } else if (site && autoLogin) {
        await site.openInBrowserWithAutoLoginIfSameSite(url);
      } else {
        this.utils.openInBrowser(url);
      }
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  /** Pages below the visible one stay in the document and can hold the same name. */
  private scrollTo(name: string, link: Element): void {
    const page = link.closest('.ion-page') ?? this.document;
    page.querySelector(`[id="${CSS.escape(name)}"], [name="${CSS.escape(name)}"]`)?.scrollIntoView();
  }
}
