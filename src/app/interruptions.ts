import { Injectable, Injector, inject } from '@angular/core';
import type { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreEventsProvider } from '@core/services/events.service';

/** Opens the page that stands in the way when a site no longer takes the token, or waits for its policy to be accepted. */
@Injectable({ providedIn: 'root' })
export class Interruptions {
  private readonly events = inject(CoreEventsProvider);
  private readonly injector = inject(Injector);

  listen(): void {
    this.openOn(CoreEventsProvider.SESSION_EXPIRED, (helper, siteId) => helper.reconnect(siteId));
    this.openOn(CoreEventsProvider.SITE_POLICY_NOT_AGREED, (helper, siteId) => helper.askForPolicy(siteId));
  }

  private openOn(event: string, open: (helper: CoreLoginHelperProvider, siteId: string) => Promise<void>): void {
    this.events.on<{ siteId: string }>(event, async ({ siteId }) => {
      const { CoreLoginHelperProvider } = await import('@core/login/login-helper.service');
      await open(this.injector.get(CoreLoginHelperProvider), siteId);
    });
  }
}
