import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { loadQuietly } from '@platform/load-code';

export const packagesFeature = {
  register() {
    const injector = inject(Injector);
    inject(CoreEventsProvider).on(CoreEventsProvider.SITE_DELETED, async () => {
      const { CoreContentHost } = await loadQuietly(() => import('./content-host.service'));
      injector.get(CoreContentHost).release();
    });
  },
} satisfies CoreFeature;
