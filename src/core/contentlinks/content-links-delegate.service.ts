import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreError } from '@core/services/error';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTaps } from '@core/services/taps.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type {
  CoreContentLinksAction,
  CoreContentLinksHandler,
  CoreContentLinksHandlerAction,
  CoreUrlParams,
} from './content-links.records';

/** A tapped address with what is known of it. */
type Link = readonly [url: string, params: CoreUrlParams, courseId?: number];

/** In letters. No site takes a longer address, and to look for patterns there could take minutes. */
const LONGEST_ADDRESS = 8000;
const ACTIVITY_PATH = /\/mod\/(\w+)\//;

/** Knows what the app can do with the addresses of a site. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksDelegate {
  private readonly sites = inject(CoreSitesProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly taps = inject(CoreTaps);
  private readonly featureHandlers = inject(CoreFeatureHandlers);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreContentLinksDelegate');
  private readonly handlers = new Map<string, CoreContentLinksHandler>();

  registerHandler(handler: CoreContentLinksHandler): void {
    this.handlers.set(handler.name, handler);
  }

  /**
   * The actions of every handler that takes the address, each with the stored sites where it applies. With a user name
   * only that user's accounts count.
   */
  async getActionsFor(url: string, courseId?: number, username?: string): Promise<CoreContentLinksAction[]> {
    if (url.length > LONGEST_ADDRESS) {
      return [];
    }
    const [, activity] = ACTIVITY_PATH.exec(url) ?? [];
    await this.featureHandlers.ready('CoreContentLinksDelegate', `mod_${activity}`);
    const handlers = [...this.handlers.values()].filter(({ pattern }) => url.search(pattern) >= 0);
    if (!handlers.length) {
      return [];
    }
    const siteIds = await this.sites.getSiteIdsFromUrl(url, true, username);
    const link: Link = [url, queryParameters(url), courseId];
    const actions = await Promise.all(handlers.map((handler) => this.getActionsOf(handler, siteIds, link)));
    return actions.flat();
  }

  private async getActionsOf(
    handler: CoreContentLinksHandler,
    siteIds: readonly string[],
    link: Link,
  ): Promise<CoreContentLinksAction[]> {
    const isEnabledIn = (siteId: string) => this.ask(handler, () => this.isEnabledIn(siteId, handler, link), false);
    const answers = await Promise.all(siteIds.map(isEnabledIn));
    const sites = siteIds.filter((_, index) => answers[index]);
    const actions = sites.length ? await this.ask(handler, () => handler.getActions(sites, ...link), []) : [];
    return actions.map((action) => this.withSites(action, sites, link[0]));
  }

  /** A handler that fails does not take the others with it, nor one site the other sites. */
  private async ask<Answer>(
    handler: CoreContentLinksHandler,
    question: () => Answer | Promise<Answer>,
    otherwise: Answer,
  ): Promise<Answer> {
    try {
      return await question();
    } catch (error) {
      this.logger.warn(`The link handler ${handler.name} failed`, error);
      return otherwise;
    }
  }

  private async isEnabledIn(siteId: string, handler: CoreContentLinksHandler, link: Link): Promise<boolean> {
    const site = await this.sites.getSite(siteId);
    const isDisabled = handler.featureName && site.isFeatureDisabled(handler.featureName);
    return !isDisabled && handler.isEnabled(siteId, ...link);
  }

  private withSites(
    offer: CoreContentLinksHandlerAction,
    sites: readonly string[],
    url: string,
  ): CoreContentLinksAction {
    return {
      message: offer.message,
      icon: offer.icon,
      sites,
      action: async (siteId = sites[0], navCtrl) => {
        const isLetIn = await this.run(offer, siteId, navCtrl);
        if (!isLetIn) {
          await this.loginHelper.signInFor(siteId, url);
        }
      },
    };
  }

  /** Answers false when the account has to sign in first, or to accept a policy. */
  private async run(
    offer: CoreContentLinksHandlerAction,
    siteId: string,
    navCtrl?: CoreNavController,
  ): Promise<boolean> {
    if ((await this.sites.getSite(siteId)).isLoggedOut()) {
      return false;
    }
    // There the user has been asked already, and may have left since.
    const isCurrent = this.sites.isCurrentSite(siteId);
    try {
      if (await this.isWanted(offer, siteId)) {
        await offer.action(siteId, navCtrl);
      }
      return true;
    } catch (error) {
      const kind = error instanceof CoreError && error.kind;
      if (isCurrent || (kind !== 'session' && kind !== 'policy')) {
        throw error;
      }
      if (kind === 'session') {
        await this.sites.setSiteLoggedOut(siteId, true);
      }
      return false;
    }
  }

  private async isWanted({ question }: CoreContentLinksHandlerAction, siteId: string): Promise<boolean> {
    if (!question) {
      return true;
    }
    const { act, thing, isLoss } = await question(siteId);
    const verb = this.lang.instant(act);
    this.taps.lead('outside');
    return isConfirmed(this.domUtils.showConfirm(thing, verb, verb, { isLoss }));
  }
}

/** Also for a relative address, which has no `URL`. */
function queryParameters(url: string): CoreUrlParams {
  const [address] = url.split('#');
  const start = address.indexOf('?');
  return start < 0 ? {} : Object.fromEntries(new URLSearchParams(address.slice(start)));
}
