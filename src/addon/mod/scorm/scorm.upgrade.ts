/*
 * Registers the tracks table's move to its current name, with types given for two of its fields;
 * the call needs an injection context.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { TRACKS_TABLE } from './scorm.tables';

export function registerScormUpgrade(): void {
  inject(CoreUpdateManagerProvider).registerSiteTableMigration({
    name: 'mod_scorm_offline_scos_tracks',
    newName: TRACKS_TABLE.name,
    fields: [
      { name: 'value', type: 'object' },
      { name: 'synced', type: 'boolean' },
    ],
  });
}
