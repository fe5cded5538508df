import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { CoreCronDelegate } from './cron-delegate.service';
import { CoreSyncProvider } from './sync.service';
import { CoreUnsentWork } from './unsent-work.service';

export function registerSyncUpgrade(): void {
  const updates = inject(CoreUpdateManagerProvider);
  // They add their tables to the databases.
  inject(CoreCronDelegate);
  inject(CoreSyncProvider);
  updates.registerAppTablesMigration([{ name: 'cron' }]);
  updates.registerSiteTablesMigration([{ name: 'sync' }, ...inject(CoreUnsentWork).getMigrations()]);
}
