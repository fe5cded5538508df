import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { ANSWERS_TABLE } from './site-cache';
import { CoreSitesUpgrade } from './sites-upgrade.service';
import { CoreSitesProvider } from './sites.service';

export function registerSitesUpgrade(): void {
  const updates = inject(CoreUpdateManagerProvider);
  const upgrade = inject(CoreSitesUpgrade);
  updates.registerAppTablesMigration([
    {
      name: 'sites',
      fields: [
        { name: 'siteurl', newName: 'siteUrl' },
        { name: 'infos', newName: 'info', type: 'object' },
        { name: 'privatetoken', newName: 'privateToken' },
        { name: 'config', type: 'object' },
        { name: 'loggedout', newName: 'loggedOut', type: 'boolean' },
      ],
      secrets: ['token', 'privateToken'],
    },
    { name: 'current_site', fields: [{ name: 'siteid', newName: 'siteId' }] },
  ]);
  // Each site makes it with its first question.
  inject(CoreSitesProvider).createTablesFromSchema([ANSWERS_TABLE]);
  updates.registerSiteTableMigration({
    name: 'wscache',
    fields: [
      { name: 'data', type: 'object' },
      { name: 'expirationtime', newName: 'expirationTime' },
    ],
  });
  updates.registerVersionStep(2017, () => upgrade.storeMissingConfigurations());
  updates.registerVersionStep(3500, () => upgrade.logOutLegacySites());
}
