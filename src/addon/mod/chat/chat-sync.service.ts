import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import { CoreArrivedMessages } from '@core/sync/arrived-messages';
import type { CoreAutoSynced } from '@core/sync/road';
import { hasArrived } from '@core/sync/row-state';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreWords } from '@core/sync/work';
import { AddonModChatOfflineProvider, type AddonModChatOfflineMessage } from './chat-offline.service';
import { AddonModChatProvider } from './chat.service';

/** Says in a chat what the user has written there, in that order. */
@Injectable({ providedIn: 'root' })
export class AddonModChatSync extends CoreSyncServiceBase<AddonModChatOfflineMessage> {
  /** Event: messages that waited have left. Its `id` is that of the chat. */
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_chat_autom_synced';

  readonly arrived = new CoreArrivedMessages();

  protected override readonly isQueue = true;

  private readonly chats = inject(AddonModChatProvider);

  constructor() {
    super('AddonModChatSync', 'core.mod_chat', AddonModChatSync.AUTO_SYNCED, inject(AddonModChatOfflineProvider));
  }

  override getSyncId({ chatid }: AddonModChatOfflineMessage): number {
    return chatid;
  }

  override describe({ message }: AddonModChatOfflineMessage): CoreWords {
    return { text: this.textUtils.escapeLines(message) };
  }

  /** A composer may hold nothing but blanks. */
  protected override isMissed({ message }: AddonModChatOfflineMessage): boolean {
    return /\S/.test(message);
  }

  protected override async send(row: AddonModChatOfflineMessage, siteId: string, callid: string): Promise<void> {
    const text = this.textUtils.escapeLines(row.message);
    const [thing] = callid.split('.');
    try {
      const messageid = await this.chats.inSession(row.chatid, siteId, (sessionid, isAgain) => {
        // To the first call the site would say again that the session is over.
        const id = isAgain ? `${thing}.${crypto.randomUUID()}` : callid;
        return this.chats.sendMessage(sessionid, text, 0, siteId, id);
      });
      this.arrived.add(messageid, row, siteId);
    } catch (error) {
      if (!hasArrived(error)) {
        throw error;
      }
    }
  }
}
