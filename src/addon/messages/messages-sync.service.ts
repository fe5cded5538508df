/*
 * Sends the private messages that wait on the device and tells the shared sync base how to name,
 * show and reread them. The other user's id ties it together: it is the sync id, the page
 * parameter and the recipient of the call. After a successful call the new message id goes into
 * `arrived`, where `AddonMessagesProvider` looks to tell whether a waiting message is already
 * among those of the site.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import type { CoreError } from '@core/services/error';
import { CoreArrivedMessages } from '@core/sync/arrived-messages';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreWords } from '@core/sync/work';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonMessagesOfflineProvider } from './messages-offline.service';
import type { AddonMessagesOfflineMessage } from './messages.records';
import { CONVERSATIONS } from './messages.keys';
import { readConversation } from './read-conversation';

/** Sends private messages. Those to one user leave in the order in which they were written. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSync extends CoreSyncServiceBase<AddonMessagesOfflineMessage> {
  /** Event: messages that waited have left. Its `id` is that of the other user. */
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_messages_autom_synced';

  readonly arrived = new CoreArrivedMessages();

  protected override readonly isQueue = true;
  protected override readonly pause = 1000;

  private readonly users = inject(CoreUserProvider);

  constructor() {
    // Kept in a local constant, because `this` cannot be used before `super` has run.
    const store = inject(AddonMessagesOfflineProvider);
    super('AddonMessagesSync', 'core.message', AddonMessagesSync.AUTO_SYNCED, store);
  }

  override getSyncId({ touserid }: AddonMessagesOfflineMessage): number {
    // `AddonMessagesProvider` asks for the stored messages of a conversation by this same id.
    return touserid;
  }

  override getPage({ touserid: userId }: AddonMessagesOfflineMessage): CorePagePlace {
    return { name: 'AddonMessagesDiscussionPage', params: { userId } };
  }

  override describe({ smallmessage }: AddonMessagesOfflineMessage): CoreWords {
    // The row holds the text as typed, so it is escaped before display, just as in
    // `toPendingMessage`.
    return { text: this.textUtils.escapeLines(smallmessage) };
  }

  /** A composer may hold nothing but blanks. */
  protected override isMissed({ smallmessage }: AddonMessagesOfflineMessage): boolean {
    // One character that is not a blank is enough: " a " counts, while spaces and line breaks
    // alone do not.
    return /\S/.test(smallmessage);
  }

  protected override async send(row: AddonMessagesOfflineMessage, siteId: string, callid: string): Promise<void> {
    const { touserid, smallmessage: text } = row;
    const site = await this.sites.getSite(siteId);
    // The prefix covers the list, the unread count and the found messages, all of which a new
    // message can change.
    const options = { callid, outdates: CONVERSATIONS };
    const { messageid } = await site.write('core_message_add_message', { touserid, text }, options);
    // Reached only once the site has answered with an id. If the call fails, the error goes to the
    // caller and nothing is noted.
    this.arrived.add(messageid, row, siteId);
  }

  protected override async read({ touserid }: AddonMessagesOfflineMessage, siteId: string): Promise<void> {
    await readConversation(await this.sites.getSite(siteId), touserid);
  }

  protected override async getName({ touserid }: AddonMessagesOfflineMessage, siteId: string): Promise<string> {
    return (await this.users.getProfiles([touserid], undefined, siteId)).get(touserid)!.fullname;
  }

  protected override getWarning(user: string, { error }: CoreError): string {
    return this.lang.instant('addon.messages.warningmessagenotsent', { user, error });
  }
}
