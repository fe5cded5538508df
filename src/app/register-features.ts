import { inject } from '@angular/core';
import type { CoreFeature } from '@core/navigation/feature';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';

export function registerFeatures(features: readonly CoreFeature[]): void {
  const pages = inject(CorePageRegistry);
  const sites = inject(CoreSitesProvider);
  const handlers = inject(CoreFeatureHandlers);
  for (const feature of features) {
    pages.register(feature.pages ?? {});
    sites.createTablesFromSchema(feature.siteTables ?? []);
    feature.register?.();
    if (feature.handlers) {
      handlers.add(feature.handlers);
    }
  }
}
