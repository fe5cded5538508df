import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { loadQuietly } from '@platform/load-code';
import { CoreSitesProvider } from './sites.service';

export const sitesFeature = {
  register() {
    const injector = inject(Injector);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreSitesRestoreSession',
      priority: CoreInitDelegate.MAX_RECOMMENDED_PRIORITY + 100,
      blocking: true,
      load: () => injector.get(CoreSitesProvider).restoreSession(),
    });
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreSitesLeftovers',
      load: async () => {
        await injector.get(CoreSitesProvider).whenUsed();
        const { CoreFarewellProvider } = await loadQuietly(() => import('./farewell.service'));
        await injector.get(CoreFarewellProvider).resume();
        const { CoreSitesLeftovers } = await loadQuietly(() => import('./sites-leftovers.service'));
        await injector.get(CoreSitesLeftovers).delete();
      },
    });
  },
  handlers: { CoreUpdateManagerProvider: () => import('./sites.upgrade').then((m) => m.registerSitesUpgrade) },
} satisfies CoreFeature;
