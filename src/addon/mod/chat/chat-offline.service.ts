import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import { CHAT_TABLE } from './chat.table';

export interface AddonModChatOfflineMessage {
  readonly chatid: number;
  readonly courseid: number;
  /** Of the chat. */
  readonly name: string;
  /** As typed. */
  readonly message: string;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
}

@Injectable({ providedIn: 'root' })
export class AddonModChatOfflineProvider extends CoreOfflineStore<AddonModChatOfflineMessage> {
  constructor() {
    super(CHAT_TABLE);
  }

  /** Whatever was said before, the next message in a chat has one draft. */
  protected override nameVersion({ chatid }: Partial<AddonModChatOfflineMessage>): string {
    return this.nameRow({ chatid });
  }
}
