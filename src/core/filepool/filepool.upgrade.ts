import { Injector, inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { loadCode } from '@platform/load-code';
import { FILES, LINKS, PACKAGES, QUEUE } from './filepool.tables';

export function registerFilepoolUpgrade(): void {
  const injector = inject(Injector);
  const updates = inject(CoreUpdateManagerProvider);
  // The queue makes it when it starts.
  inject(CoreAppProvider).getDB().createTablesFromSchema([QUEUE]);
  updates.registerAppTableMigration({
    name: 'files_queue',
    newName: QUEUE.name,
    fields: [
      { name: 'isexternalfile', type: 'boolean' },
      { name: 'links', type: 'object' },
      { name: 'sortorder', delete: true },
    ],
  });
  updates.registerSiteTablesMigration([
    {
      name: 'filepool',
      newName: FILES.name,
      fields: [
        { name: 'stale', type: 'boolean' },
        { name: 'downloaded', newName: 'downloadTime' },
        { name: 'isexternalfile', type: 'boolean' },
      ],
    },
    { name: 'files_links', newName: LINKS.name, fields: [{ name: 'componentAndId', delete: true }] },
    {
      name: PACKAGES.name,
      fields: [
        { name: 'downloadtime', newName: 'downloadTime' },
        { name: 'previousdownloadtime', newName: 'previousDownloadTime' },
        { name: 'revision', newName: 'extra' },
        { name: 'timemodified', delete: true },
      ],
    },
  ]);
  updates.registerVersionStep(2013, () => fillMissingExtensions(injector));
}

async function fillMissingExtensions(injector: Injector): Promise<void> {
  // It starts the downloads that wait.
  const { CoreFilepoolProvider } = await loadCode(() => import('./filepool.service'));
  const filepool = injector.get(CoreFilepoolProvider);
  await filepool.treatExtensionInQueue();
  for (const id of await injector.get(CoreSitesProvider).getSitesIds()) {
    await filepool.fillMissingExtensionInFiles(id);
  }
}
