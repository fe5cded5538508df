/*
 * Replaces the start page once the start-up handlers are done, either with the target of a fresh
 * stored redirect or with the screen that CoreFirstPage chooses. A redirect that fails falls back
 * silently to that choice; only when the choice itself fails does the user see an error.
 */
import { Component, OnInit, inject, signal } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreFirstPage, REDIRECT_AGE } from '../first-page.service';
import { CoreLoginHelperProvider } from '../login-helper.service';

/** The first page: it waits for the start-up handlers and chooses the first real screen. */
@Component({
  selector: 'page-core-login-init',
  imports: [CoreTranslatePipe],
  templateUrl: './init.page.html',
  styleUrl: './init.page.scss',
})
export class CoreLoginInitPage implements OnInit {
  private readonly nav = inject(CoreNavController);
  private readonly firstPage = inject(CoreFirstPage);
  private readonly init = inject(CoreInitDelegate);
  private readonly app = inject(CoreAppProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  protected readonly failed = signal(false);

  async ngOnInit(): Promise<void> {
    await this.init.ready();
    if (!(await this.followRedirect())) {
      await this.start();
    }
    this.firstPage.shown();
  }

  protected readonly start = action(async () => {
    this.failed.set(false);
    try {
      await this.loadPage();
    } catch (error) {
      // Such as a storage that the browser refuses.
      this.failed.set(true);
      void this.domUtils.showErrorModalDefault(error, 'core.login.startfailed', true);
    }
  });

  /** The normal choice of the first screen. */
  async loadPage(): Promise<void> {
    // A choice still being made since before the app was drawn is shared here, not begun again.
    await this.nav.setRoot(await this.firstPage.choose());
  }

  private async followRedirect(): Promise<boolean> {
    const { siteId, page, params, timemodified } = this.app.getRedirect();
    if (!siteId || !page) {
      return false;
    }
    // Cleared before its age is checked and before it opens, so a stale or failing redirect is not
    // tried again at the next start.
    this.app.storeRedirect('', '', '');
    // Negated so that a missing time, which makes the difference NaN, counts as too old. At 5
    // seconds, 5000 < 20000 holds and the redirect is followed; at 25 seconds it is dropped.
    if (!(Date.now() - timemodified < REDIRECT_AGE)) {
      return false;
    }
    try {
      await this.openRedirect(siteId, page, params);
      return true;
    } catch {
      return false;
    }
  }

  private async openRedirect(siteId: string, page: CorePageName, params: CorePageParams): Promise<void> {
    if (siteId !== CoreConstants.NO_SITE_ID) {
      // After a reload it is current again by now.
      if (!this.sites.isCurrentSite(siteId)) {
        await this.sites.loadSite(siteId);
      }
      const isReconnecting = this.loginHelper.isSiteLoggedOut(page, params);
      if (isReconnecting) {
        // The check has already sent the user towards the reconnect page with this page as the
        // goal, so a setRoot here would compete with it. Returning normally makes followRedirect
        // answer true, which keeps start from running too.
        return;
      }
    }
    await this.nav.setRoot(page, params);
  }
}
