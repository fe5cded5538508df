import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModGlossaryOfflineEntry } from './glossary.records';
import { ENTRIES_TABLE } from './glossary.table';

@Injectable({ providedIn: 'root' })
export class AddonModGlossaryOfflineProvider extends CoreOfflineStore<AddonModGlossaryOfflineEntry> {
  constructor() {
    super(ENTRIES_TABLE);
  }
}
