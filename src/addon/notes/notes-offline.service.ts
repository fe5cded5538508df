import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonNotesOfflineNote } from './notes.records';
import { NOTES_TABLE } from './notes.table';

@Injectable({ providedIn: 'root' })
export class AddonNotesOfflineProvider extends CoreOfflineStore<AddonNotesOfflineNote> {
  constructor() {
    super(NOTES_TABLE);
  }
}
