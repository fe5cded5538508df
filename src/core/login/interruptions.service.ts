import { Injectable, inject } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreSignInGoal } from './after-sign-in.service';
import { CoreLoginHelperProvider } from './login-helper.service';

const RECONNECT = 'CoreLoginReconnectPage';
const SITE_POLICY = 'CoreLoginSitePolicyPage';
const LOGIN_PAGES = 'CoreLogin';

type Interruption = typeof RECONNECT | typeof SITE_POLICY;

/**
 * Opens what a site wants of its user before it answers again. That stands above the page that is open, which may hold
 * what they are writing.
 */
@Injectable({ providedIn: 'root' })
export class CoreInterruptions {
  private readonly sites = inject(CoreSitesProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  /** By account and page, each with whether the user did what the site wanted. */
  private readonly open = new Map<string, Promise<boolean>>();
  /** The account in which the user has just closed the policy. What the app asks by itself does not bring it back. */
  private closedIn?: CoreSite;

  /** The site no longer takes the token. Answers whether the user has signed in again. */
  reconnect(siteId: string): Promise<boolean> {
    return this.interrupt(siteId, RECONNECT);
  }

  /** Answers whether the user has accepted the policy of the site. */
  askForPolicy(siteId: string): Promise<boolean> {
    return this.interrupt(siteId, SITE_POLICY);
  }

  /** Resolves when no such page is open, for work that would cover it with a loading indicator. */
  async whenOver(): Promise<void> {
    while (this.open.size) {
      await Promise.all(this.open.values());
    }
  }

  /** The user has done what the site wanted. Answers whether that stood above the page on which they go on. */
  async end(): Promise<boolean> {
    return (await this.navigation.closeModal(RECONNECT, true)) || (await this.navigation.closeModal(SITE_POLICY, true));
  }

  private async interrupt(siteId: string, page: Interruption): Promise<boolean> {
    const site = this.sites.getCurrentSite();
    if (site?.getId() !== siteId) {
      return false;
    }
    const isOpened = this.canInterrupt(site, page);
    const isDone = isOpened && (await this.openOnce(site, page));
    if (isOpened && !isDone && page === SITE_POLICY) {
      this.waitForTap(site);
    }
    // Whoever only closed the page is asked again when the site refuses what they do next.
    site.forgetInterruptions();
    return isDone;
  }

  /** Whoever makes a logged-out account current opens its reconnect page, which may still be on its way. */
  private canInterrupt(site: CoreSite, page: Interruption): boolean {
    const isOpen = this.navigation.rootStack().top()?.name === page;
    const wasClosed = page === SITE_POLICY && this.closedIn === site;
    const isWanted = this.sites.getCurrentSite() === site && !wasClosed;
    return isWanted && !site.isLoggedOut() && !isOpen && !this.navigation.isLeaving();
  }

  /** However many calls the site refuses meanwhile. */
  private openOnce(site: CoreSite, page: Interruption): Promise<boolean> {
    const name = `${site.getId()} ${page}`;
    const opened = this.open.get(name) ?? this.openAbove(site, page).finally(() => this.open.delete(name));
    this.open.set(name, opened);
    return opened;
  }

  /** The whole account waits for it, so it opens wherever the user has gone meanwhile. */
  private async openAbove(site: CoreSite, page: Interruption): Promise<boolean> {
    const params = page === RECONNECT ? await this.loginHelper.prepareReconnectPage(site) : {};
    const isWanted = () => this.canInterrupt(site, page);
    // Beside a box anybody could read on.
    const fullScreen = page === RECONNECT;
    const isDone: true | undefined =
      params && (await this.navigation.openModal(page, { ...params, ...this.openedPage() }, { isWanted, fullScreen }));
    return isDone ?? false;
  }

  /** Where the user goes on when the app was closed while they signed in in a browser. */
  private openedPage(): CoreSignInGoal {
    const stack = this.navigation.rootStack();
    const page = stack.top();
    const shown = stack.innermost().top();
    if (!page || !shown || page.name.startsWith(LOGIN_PAGES)) {
      return {};
    }
    return {
      pageName: page.name,
      pageParams: shown === page ? page.params : { redirectPage: shown.name, redirectParams: shown.params },
    };
  }

  private waitForTap(site: CoreSite): void {
    this.closedIn = site;
    for (const name of ['pointerdown', 'click']) {
      addEventListener(name, () => (this.closedIn = undefined), { capture: true, once: true });
    }
  }
}
