import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnsentWork } from '@core/sync/unsent-work.service';

export function registerFeatures(features: readonly CoreFeature[]): void {
  const pages = inject(CorePageRegistry);
  const sites = inject(CoreSitesProvider);
  const unsentWork = inject(CoreUnsentWork);
  const handlers = inject(CoreFeatureHandlers);
  for (const feature of features) {
    pages.register(feature.pages ?? {}, feature.readings);
    sites.createTablesFromSchema(feature.siteTables ?? []);
    unsentWork.addTables(feature.unsentWork ?? []);
    feature.register?.();
    handlers.add(feature.handlers ?? {});
  }
}
