import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';
import { FILES, LINKS, PACKAGES, REFUSED } from './filepool.tables';

export const filepoolFeature: CoreFeature = {
  siteTables: [FILES, LINKS, PACKAGES, REFUSED],
  register() {
    const injector = inject(Injector);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreFilepoolQueue',
      load: async () => {
        await injector.get(CoreSitesProvider).whenUsed();
        const { CoreDownloadQueue } = await loadQuietly(() => import('./download-queue.service'));
        // It goes on by itself with what was left in it.
        injector.get(CoreDownloadQueue);
      },
    });
  },
  handlers: { CoreUpdateManagerProvider: () => import('./filepool.upgrade').then((m) => m.registerFilepoolUpgrade) },
};
