import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { CoreCronDelegate } from './cron-delegate.service';
import { CoreSyncProvider } from './sync.service';

export function registerSyncHandlers(): void {
  const updates = inject(CoreUpdateManagerProvider);
  // They add their tables to the databases.
  inject(CoreCronDelegate);
  inject(CoreSyncProvider);
  updates.registerAppTablesMigration([{ name: 'cron' }]);
  updates.registerSiteTableMigration({ name: 'sync' });
}
