/*
 * Registers how rows of the older table of last seen items move into the present one, for each
 * site.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { CoreEmulatorHelperProvider, LAST_SEEN } from './emulator-helper.service';

export function registerEmulatorUpgrade(): void {
  // It adds the table.
  inject(CoreEmulatorHelperProvider);
  inject(CoreUpdateManagerProvider).registerSiteTableMigration({
    name: 'qv_emulator_last_received_notification',
    newName: LAST_SEEN.name,
    filterFields: ['id', 'timecreated'],
    // Only a prefix changes: "qvaExample" becomes "AddonExample", other names stay.
    complete: ({ component }) => ({ component: String(component).replace(/^qva/, 'Addon') }),
  });
}
