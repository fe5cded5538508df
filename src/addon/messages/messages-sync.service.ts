import { Injectable, inject } from '@angular/core';
import type { CoreError } from '@core/services/error';
import { CoreOfflineSync } from '@core/sync/offline-sync';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonMessagesOfflineProvider } from './messages-offline.service';
import type { AddonMessagesOfflineMessage } from './messages.records';
import { CONVERSATIONS } from './messages.keys';

/** Sends private messages. Those to one user leave in the order in which they were written. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSync extends CoreOfflineSync<AddonMessagesOfflineMessage> {
  /** Event: messages that waited have left. Its `id` is that of the other user. */
  static readonly AUTO_SYNCED = 'addon_messages_autom_synced';

  protected override readonly pause = 1000;

  private readonly users = inject(CoreUserProvider);
  /** The last message that is being sent, by site and user. */
  private readonly turns = new Map<string, Promise<unknown>>();

  constructor() {
    const store = inject(AddonMessagesOfflineProvider);
    super('AddonMessagesSync', 'core.message', AddonMessagesSync.AUTO_SYNCED, store);
  }

  override getSyncId({ touserid }: AddonMessagesOfflineMessage): number {
    return touserid;
  }

  override submit(message: AddonMessagesOfflineMessage, siteId = this.sites.getCurrentSiteId()): Promise<boolean> {
    const key = `${siteId}#${message.touserid}`;
    const submit = () => this.submitBehindOthers(message, siteId);
    const turn = (this.turns.get(key) ?? Promise.resolve()).then(submit, submit);
    this.turns.set(key, turn);
    return turn;
  }

  protected override async send(
    { touserid, smallmessage: text }: AddonMessagesOfflineMessage,
    siteId: string,
    callid: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_message_add_message', { touserid, text }, { callid, outdates: CONVERSATIONS });
  }

  protected override async getName({ touserid }: AddonMessagesOfflineMessage, siteId: string): Promise<string> {
    const user = await this.users.getProfile(touserid, undefined, true, siteId).catch(() => undefined);
    return user?.fullname ?? String(touserid);
  }

  protected override getText({ smallmessage }: AddonMessagesOfflineMessage): string {
    return smallmessage;
  }

  protected override getDeletedWarning(user: string, { error }: CoreError): string {
    return this.lang.instant('addon.messages.warningmessagenotsent', { user, error });
  }

  /** Whoever writes while earlier messages wait must not overtake them. */
  private async submitBehindOthers(message: AddonMessagesOfflineMessage, siteId: string): Promise<boolean> {
    if ((await this.getStored(message.touserid, siteId)).length) {
      await this.postpone(message, siteId);
      return false;
    }
    return super.submit(message, siteId);
  }
}
