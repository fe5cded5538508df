import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';

export const syncFeature = {
  register: () => {
    const injector = inject(Injector);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreCronDelegate',
      load: async () => {
        await injector.get(CoreSitesProvider).whenUsed();
        const { CoreCronDelegate } = await loadQuietly(() => import('./cron-delegate.service'));
        injector.get(CoreCronDelegate);
      },
    });
  },
  handlers: {
    CoreCronDelegate: () => import('./unsent-work.task').then((m) => m.sendUnsentWork),
    CoreUpdateManagerProvider: () => import('./sync.upgrade').then((m) => m.registerSyncUpgrade),
  },
} satisfies CoreFeature;
