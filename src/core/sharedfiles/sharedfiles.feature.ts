import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { FileStorage } from '@platform/files/file-storage';
import { INBOX } from '@platform/files/inbox';
import { loadCode } from '@platform/load-code';
import { TabOwner } from '@platform/tab-owner';

export const sharedFilesFeature: CoreFeature = {
  pages: {
    CoreSharedFilesListPage: () => import('./list/list.page').then((m) => m.CoreSharedFilesListPage),
    CoreSharedFilesChooseSitePage: () =>
      import('./choose-site/choose-site.page').then((m) => m.CoreSharedFilesChooseSitePage),
  },
  register() {
    const injector = inject(Injector);
    const storage = inject(FileStorage);
    const tabOwner = inject(TabOwner);
    const load = async () => {
      await tabOwner.whenOwner();
      if ((await storage.list(INBOX)).length) {
        const code = await loadCode(() => import('./sharedfiles-helper.service'));
        await injector.get(code.CoreSharedFilesHelperProvider).emptyInbox();
      }
    };
    inject(CoreInitDelegate).registerHandler({ name: 'CoreSharedFilesInbox', load });
    // Files may have waited for the first account.
    const events = inject(CoreEventsProvider);
    events.on(CoreEventsProvider.SITE_ADDED, load);
    // The next user would be offered what this one has not answered for.
    events.on(CoreEventsProvider.SITE_DELETED, () => storage.delete(INBOX));
  },
  handlers: {
    CoreUpdateManagerProvider: () => import('./sharedfiles.upgrade').then((m) => m.registerSharedFilesUpgrade),
  },
};
