/*
 * Hooks the downloads into the app: the tables for sites, the download queue and the upgrade step.
 * The queue's code comes by dynamic import, once a site is in use or when one is deleted, and both
 * ways take the same instance from the injector.
 */
import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';
import { FILES, LINKS, PACKAGES, REFUSED } from './filepool.tables';

export const filepoolFeature = {
  siteTables: [FILES, LINKS, PACKAGES, REFUSED],
  register() {
    // Held here because inject works only while register runs, and the callbacks below run later.
    const injector = inject(Injector);
    const loadQueue = async () => {
      const { CoreDownloadQueue } = await loadQuietly(() => import('./download-queue.service'));
      return injector.get(CoreDownloadQueue);
    };
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreFilepoolQueue',
      load: async () => {
        await injector.get(CoreSitesProvider).whenUsed();
        // It goes on by itself with what was left in it.
        await loadQueue();
      },
    });
    inject(CoreEventsProvider).on(CoreEventsProvider.SITE_DELETED, async ({ siteId }) => {
      await (await loadQueue()).clear(siteId!);
    });
  },
  handlers: { CoreUpdateManagerProvider: () => import('./filepool.upgrade').then((m) => m.registerFilepoolUpgrade) },
} satisfies CoreFeature;
