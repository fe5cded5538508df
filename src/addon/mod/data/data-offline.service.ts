import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModDataOfflineAction } from './data.records';
import { DATA_ENTRY_TABLE } from './data.table';

@Injectable({ providedIn: 'root' })
export class AddonModDataOfflineProvider extends CoreOfflineStore<AddonModDataOfflineAction> {
  constructor() {
    super(DATA_ENTRY_TABLE, 'known');
  }
}
