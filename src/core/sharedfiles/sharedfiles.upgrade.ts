import { inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreTableSchema } from '@core/services/database';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';

/** What the previous app had taken from its inbox, where files stayed. Those of this one leave it. */
const SHARED_FILES: CoreTableSchema = {
  name: 'shared_files',
  columns: [{ name: 'id', type: 'TEXT', primaryKey: true }],
};

export function registerSharedFilesUpgrade(): void {
  inject(CoreAppProvider).getDB().createTablesFromSchema([SHARED_FILES]);
  inject(CoreUpdateManagerProvider).registerAppTablesMigration([{ name: SHARED_FILES.name }]);
}
