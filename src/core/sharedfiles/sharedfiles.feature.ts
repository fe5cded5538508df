/*
 * Registers two pages that are loaded on demand, and decides when the inbox is looked at: at the
 * start of the app, and again on a sign-in or an update of a site. The first look only lists
 * folders, and the helper's code is loaded when something waits there.
 */
import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { FileStorage } from '@platform/files/file-storage';
import { INBOX, inboxOf } from '@platform/files/inbox';
import { loadCode } from '@platform/load-code';
import { TabOwner } from '@platform/tab-owner';

export const sharedFilesFeature = {
  pages: {
    CoreSharedFilesListPage: () => import('./list/list.page').then((m) => m.CoreSharedFilesListPage),
    CoreSharedFilesChooseSitePage: () =>
      import('./choose-site/choose-site.page').then((m) => m.CoreSharedFilesChooseSitePage),
  },
  register() {
    const events = inject(CoreEventsProvider);
    const init = inject(CoreInitDelegate);
    const injector = inject(Injector);
    const storage = inject(FileStorage);
    const tabOwner = inject(TabOwner);
    const load = async () => {
      await tabOwner.whenOwner();
      // A set, so that the inbox is listed once when both paths are the same.
      const inboxes = new Set([INBOX, inboxOf(events.getCurrentSiteId())]);
      const waiting = await Promise.all([...inboxes].map((inbox) => storage.list(inbox)));
      if (waiting.flat().length) {
        const code = await loadCode(() => import('./sharedfiles-helper.service'));
        // No injection context is left after the awaits, so the helper comes from the injector
        // that register has kept.
        await injector.get(code.CoreSharedFilesHelperProvider).emptyInbox();
      }
    };
    init.registerHandler({ name: 'CoreSharedFilesInbox', load });
    // Files may have waited for this account, or for anybody to sign in. A new password brings only new information.
    for (const name of [CoreEventsProvider.LOGIN, CoreEventsProvider.SITE_UPDATED]) {
      // Until init is ready, the first look is left to the handler registered above.
      events.on(name, () => (init.isReady() ? load() : undefined));
    }
  },
  handlers: {
    CoreUpdateManagerProvider: () => import('./sharedfiles.upgrade').then((m) => m.registerSharedFilesUpgrade),
  },
} satisfies CoreFeature;
