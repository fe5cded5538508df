import { EnvironmentInjector, inject, runInInjectionContext } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';

export const syncFeature: CoreFeature = {
  register: () => {
    const injector = inject(EnvironmentInjector);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreUnsentWork',
      load: async () => runInInjectionContext(injector, (await import('./unsent-work.task')).sendUnsentWork),
    });
  },
  handlers: { CoreUpdateManagerProvider: () => import('./sync.upgrade').then((m) => m.registerSyncUpgrade) },
};
