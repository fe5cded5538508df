/*
 * Keeps stored feedback pages in FEEDBACK_TABLE; beyond its constructor it adds nothing to the
 * store it extends.
 */
import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModFeedbackStoredPage } from './feedback.records';
import { FEEDBACK_TABLE } from './feedback.table';

@Injectable({ providedIn: 'root' })
export class AddonModFeedbackOfflineProvider extends CoreOfflineStore<AddonModFeedbackStoredPage> {
  constructor() {
    super(FEEDBACK_TABLE, 'known');
  }
}
