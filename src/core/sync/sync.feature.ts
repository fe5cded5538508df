import { EnvironmentInjector, inject, runInInjectionContext } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { loadCode } from '@platform/load-code';

export const syncFeature: CoreFeature = {
  register: () => {
    const injector = inject(EnvironmentInjector);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreUnsentWork',
      load: async () => {
        const { sendUnsentWork } = await loadCode(() => import('./unsent-work.task'));
        await runInInjectionContext(injector, sendUnsentWork);
      },
    });
  },
  handlers: { CoreUpdateManagerProvider: () => import('./sync.upgrade').then((m) => m.registerSyncUpgrade) },
};
