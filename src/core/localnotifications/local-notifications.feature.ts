import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';

export const localNotificationsFeature = {
  register() {
    const injector = inject(Injector);
    const loadService = async () => {
      const code = await loadQuietly(() => import('./local-notifications.service'));
      return injector.get(code.CoreLocalNotificationsProvider);
    };
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreLocalNotifications',
      load: async () => {
        await injector.get(CoreSitesProvider).whenUsed();
        await (await loadService()).start();
      },
    });
    inject(CoreEventsProvider).on(CoreEventsProvider.SITE_DELETED, async ({ siteId }) => {
      await (await loadService()).cancelSite(siteId!);
    });
  },
} satisfies CoreFeature;
