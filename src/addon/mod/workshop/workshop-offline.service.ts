import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModWorkshopOfflineSubmission } from './workshop.records';
import { SUBMISSIONS_TABLE } from './workshop.table';

/** What the user did with submissions and no screen has read from the site yet. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopOfflineProvider extends CoreOfflineStore<AddonModWorkshopOfflineSubmission> {
  constructor() {
    super(SUBMISSIONS_TABLE, 'known');
  }
}
