/*
 * Registers the upgrade for the app's start, and keeps the registration of the config table behind
 * a dynamic import until it is asked for.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreUpdateHandler } from './update.handler';

export const updateFeature = {
  register: () => inject(CoreInitDelegate).registerHandler(inject(CoreUpdateHandler)),
  handlers: { CoreUpdateManagerProvider: () => import('./config-table').then((m) => m.registerConfigTable) },
} satisfies CoreFeature;
