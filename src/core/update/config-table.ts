import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from './update-manager.service';

/** The settings of the app, whose service belongs to no feature. */
export function registerConfigTable(): void {
  inject(CoreUpdateManagerProvider).registerAppTablesMigration([
    { name: 'config', newName: 'core_config', fields: [{ name: 'value', type: 'any' }] },
  ]);
}
