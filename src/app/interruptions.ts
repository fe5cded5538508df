import { Injectable, Injector, inject } from '@angular/core';
import type { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadCode } from '@platform/load-code';

/** Opens the page that stands in the way when a site no longer takes the token, or waits for its policy to be accepted. */
@Injectable({ providedIn: 'root' })
export class Interruptions {
  private readonly events = inject(CoreEventsProvider);
  private readonly injector = inject(Injector);
  private readonly sites = inject(CoreSitesProvider);

  listen(): void {
    this.openOn(CoreEventsProvider.SESSION_EXPIRED, (helper, siteId) => helper.reconnect(siteId));
    this.openOn(CoreEventsProvider.SITE_POLICY_NOT_AGREED, (helper, siteId) => helper.askForPolicy(siteId));
  }

  private openOn(event: string, open: (helper: CoreLoginHelperProvider, siteId: string) => Promise<boolean>): void {
    this.events.on<{ siteId: string }>(event, ({ siteId }) => {
      const site = this.sites.getCurrentSite();
      if (site?.getId() === siteId) {
        site.waitFor(
          event,
          this.load().then((helper) => open(helper, siteId)),
        );
      }
    });
  }

  private async load(): Promise<CoreLoginHelperProvider> {
    const { CoreLoginHelperProvider } = await loadCode(() => import('@core/login/login-helper.service'));
    return this.injector.get(CoreLoginHelperProvider);
  }
}
