/*
 * Registers the migration of the site table qva_mod_data_entry to the name in DATA_ENTRY_TABLE;
 * inject needs an injection context, so call it within one.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { DATA_ENTRY_TABLE } from './data.table';
import { joinActions } from './legacy-actions';

export function registerDataUpgrade(): void {
  inject(CoreUpdateManagerProvider).registerSiteTableMigration({
    name: 'qva_mod_data_entry',
    newName: DATA_ENTRY_TABLE.name,
    fields: [{ name: 'fields', type: 'object' }],
    join: joinActions,
  });
}
