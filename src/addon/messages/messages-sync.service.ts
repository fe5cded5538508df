import { Injectable, inject } from '@angular/core';
import type { CoreError } from '@core/services/error';
import type { CoreOfflineRow } from '@core/sync/offline-store';
import { CoreOfflineSync } from '@core/sync/offline-sync';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonMessagesOfflineProvider } from './messages-offline.service';
import type { AddonMessagesOfflineMessage } from './messages.records';
import { CONVERSATIONS } from './messages.keys';

const TURN = 'turn';

/** Sends private messages. Those to one user leave in the order in which they were written. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSync extends CoreOfflineSync<AddonMessagesOfflineMessage> {
  /** Event: messages that waited have left. Its `id` is that of the other user. */
  static readonly AUTO_SYNCED = 'addon_messages_autom_synced';

  protected readonly makesNew = true;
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

  /** A message lies on the device while it is on its way: it also arrives when the app ends meanwhile. */
  override async submit(
    message: AddonMessagesOfflineMessage,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<boolean> {
    this.sync.blockOperation(this.component, message.touserid, TURN);
    try {
      const isStored = await this.postpone(message, siteId).then(
        () => true,
        () => false,
      );
      return await this.inTurn(`${siteId}#${message.touserid}`, () => this.submitInTurn(message, isStored, siteId));
    } finally {
      this.sync.unblockOperation(this.component, message.touserid, TURN);
    }
  }

  /** Oldest first. */
  override async getStored(userId: number, siteId?: string): Promise<CoreOfflineRow<AddonMessagesOfflineMessage>[]> {
    return (await super.getStored(userId, siteId)).sort((one, other) => one.timecreated - other.timecreated);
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

  protected getText({ smallmessage }: AddonMessagesOfflineMessage): string {
    return `<p>${this.textUtils.escapeLines(smallmessage)}</p>`;
  }

  protected override getDeletedWarning(user: string, { error }: CoreError): string {
    return this.lang.instant('addon.messages.warningmessagenotsent', { user, error });
  }

  private async submitInTurn(
    message: AddonMessagesOfflineMessage,
    isStored: boolean,
    siteId: string,
  ): Promise<boolean> {
    await this.waitForSync(message.touserid, siteId);
    const [first] = await this.getStored(message.touserid, siteId);
    // It must not overtake the others, and the user may have deleted it meanwhile.
    if (first ? first.timecreated !== message.timecreated : isStored) {
      this.cron.hurry();
      return false;
    }
    try {
      return await super.submit(message, siteId);
    } catch (error) {
      await this.discard(message, siteId);
      throw error;
    }
  }

  private inTurn<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.turns.get(key) ?? Promise.resolve()).then(work, work);
    this.turns.set(key, turn);
    return turn;
  }
}
