import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadCode } from '@platform/load-code';
import { DRAFTS } from './drafts.table';

export const syncFeature: CoreFeature = {
  siteTables: [DRAFTS],
  register: () => {
    const injector = inject(Injector);
    const sites = inject(CoreSitesProvider);
    inject(CoreEventsProvider).on(CoreEventsProvider.LOGOUT, async ({ siteId }) => {
      await (await sites.getSiteDb(siteId)).deleteRecords(DRAFTS.name);
    });
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreCronDelegate',
      load: async () => {
        const { CoreCronDelegate } = await loadCode(() => import('./cron-delegate.service'));
        injector.get(CoreCronDelegate);
      },
    });
  },
  handlers: {
    CoreCronDelegate: () => import('./unsent-work.task').then((m) => m.sendUnsentWork),
    CoreUpdateManagerProvider: () => import('./sync.upgrade').then((m) => m.registerSyncUpgrade),
  },
};
