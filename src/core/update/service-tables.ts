import { inject } from '@angular/core';
import { CoreCronDelegate } from '@core/services/cron-delegate.service';
import { CoreSyncProvider } from '@core/services/sync.service';
import { CoreUpdateManagerProvider } from './update-manager.service';

/** The tables of services that belong to no feature. */
export function registerServiceTables(): void {
  const updates = inject(CoreUpdateManagerProvider);
  // They add their tables to the databases.
  inject(CoreCronDelegate);
  inject(CoreSyncProvider);
  updates.registerAppTablesMigration([
    { name: 'config', newName: 'core_config', fields: [{ name: 'value', type: 'any' }] },
    { name: 'cron' },
  ]);
  updates.registerSiteTableMigration({ name: 'sync' });
}
