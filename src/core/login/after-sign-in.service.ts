import { Injectable, inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreInterruptions } from './interruptions.service';
import { CoreLoginHelperProvider } from './login-helper.service';

const CONFIRM_ACCOUNT = 'SignupConfirmPage';

/** What the user wanted before the sign-in came in between. */
export interface CoreSignInGoal {
  /** The stored account that needs a new token. Without it the sign-in adds an account. */
  readonly siteId?: string;
  readonly pageName?: CorePageName;
  readonly pageParams?: CorePageParams;
  /** An address of the site that the app opens as a page. */
  readonly urlToOpen?: string;
}

/** Leads on once the user is signed in. */
@Injectable({ providedIn: 'root' })
export class CoreAfterSignIn {
  private readonly interruptions = inject(CoreInterruptions);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly sites = inject(CoreSitesProvider);
  private readonly linksDelegate = inject(CoreContentLinksDelegate);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  /** In an account that was not here before. What its site wants of its user first may be open already, and is not done yet. */
  async enter(goal: CoreSignInGoal): Promise<void> {
    const site = this.sites.getCurrentSite();
    await this.interruptions.whenOver();
    if (this.sites.getCurrentSite() === site) {
      await this.goOn(goal, site?.getInfo()?.username);
    }
  }

  async goOn(goal: CoreSignInGoal, username?: string): Promise<void> {
    if (await this.interruptions.end()) {
      return;
    }
    // The mail about a new account confirms it, too, and leads here while the app still waits for the code.
    await this.navigation.closeModal(CONFIRM_ACCOUNT);
    if (goal.pageName) {
      await this.navigation.rootStack().setRoot(goal.pageName, goal.pageParams);
    } else if (!goal.urlToOpen || !(await this.openLink(goal.urlToOpen, username))) {
      await this.loginHelper.goToSiteInitialPage();
    }
  }

  /** Answers whether that opened a page. What the link leads to may be gone, closed to the user, or beside the app. */
  private async openLink(url: string, username?: string): Promise<boolean> {
    const signInPage = this.navigation.currentStack().top();
    const actions = await this.linksDelegate.getActionsFor(url, undefined, username);
    const action = this.linksHelper.getFirstValidAction(actions);
    await action?.action(action.sites[0]);
    return this.navigation.currentStack().top() !== signInPage;
  }
}
