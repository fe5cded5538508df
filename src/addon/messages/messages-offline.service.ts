import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonMessagesOfflineMessage } from './messages.records';
import { MESSAGES_TABLE } from './messages.table';

@Injectable({ providedIn: 'root' })
export class AddonMessagesOfflineProvider extends CoreOfflineStore<AddonMessagesOfflineMessage> {
  constructor() {
    super(MESSAGES_TABLE);
  }

  /** Whatever was sent before, the next message of a conversation has one draft. */
  protected override nameVersion({ touserid }: Partial<AddonMessagesOfflineMessage>): string {
    return this.nameRow({ touserid });
  }
}
