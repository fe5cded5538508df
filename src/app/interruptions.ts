import { Injectable, Injector, inject } from '@angular/core';
import type { CoreInterruptions } from '@core/login/interruptions.service';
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
    this.openOn(CoreEventsProvider.SESSION_EXPIRED, 'reconnect');
    this.openOn(CoreEventsProvider.SITE_POLICY_NOT_AGREED, 'askForPolicy');
  }

  private openOn(event: string, name: 'reconnect' | 'askForPolicy'): void {
    this.events.on(event, ({ siteId }) => {
      const site = this.sites.getCurrentSite();
      if (siteId && site?.getId() === siteId) {
        site.waitFor(
          event,
          this.load().then((interruptions) => interruptions[name](siteId)),
        );
      }
    });
  }

  private async load(): Promise<CoreInterruptions> {
    const { CoreInterruptions } = await loadCode(() => import('@core/login/interruptions.service'));
    return this.injector.get(CoreInterruptions);
  }
}
