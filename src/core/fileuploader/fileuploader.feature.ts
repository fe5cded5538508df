/*
 * Registers a task for the start of the app that runs `deleteLeftovers` on the file storage, after
 * waiting for the sites and for this tab to become the owner.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { loadQuietly } from '@platform/load-code';
import { TabOwner } from '@platform/tab-owner';

export const fileUploaderFeature = {
  register: () => {
    // `inject` works while `register` runs, but not after an `await` in `load`.
    const sites = inject(CoreSitesProvider);
    const storage = inject(FileStorage);
    const tabOwner = inject(TabOwner);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreFileUploaderLeftovers',
      load: async () => {
        await sites.whenUsed();
        // Until then they may belong to a form in another tab.
        await tabOwner.whenOwner();
        const { deleteLeftovers } = await loadQuietly(() => import('./leftovers'));
        await deleteLeftovers(storage);
      },
    });
  },
} satisfies CoreFeature;
