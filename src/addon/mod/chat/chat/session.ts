import { inject, signal } from '@angular/core';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import type { AddonModChatOfflineMessage } from '../chat-offline.service';
import { AddonModChatSync } from '../chat-sync.service';
import { type AddonModChatMessage, AddonModChatProvider } from '../chat.service';

/** What somebody sees and says in a chat, from entering it until they leave. */
export class AddonModChatSession {
  readonly messages = signal<readonly AddonModChatMessage[]>([]);
  /** Written by the user, and on the way. */
  readonly waiting = signal<readonly CoreOfflineRow<AddonModChatOfflineMessage>[]>([]);
  /** Those that the site has taken since it was last asked for messages. */
  readonly said = signal<readonly AddonModChatOfflineMessage[]>([]);
  readonly refused = signal<readonly CoreRefusedWork[]>([]);

  private readonly chats = inject(AddonModChatProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModChatSync);
  /** What is under way when the user changes accounts belongs to this one. */
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly userId = this.sites.getCurrentSiteUserId();
  private lastTime = 0;
  private polling?: Promise<boolean>;

  constructor(
    private readonly getChatId: () => number,
    private readonly getCourseId: () => number,
    private readonly getName: () => string,
  ) {}

  async login(): Promise<void> {
    await this.chats.loginUser(this.getChatId(), this.siteId);
  }

  /**
   * Answers whether there is something new. A new session takes the place of one that fails. Whoever asks while it runs
   * gets the same answer.
   */
  poll(): Promise<boolean> {
    this.polling ??= this.look().finally(() => (this.polling = undefined));
    return this.polling;
  }

  /** What the site does not take now waits on the device. */
  async sendMessage(message: string): Promise<void> {
    const [chatid, courseid, name] = [this.getChatId(), this.getCourseId(), this.getName()];
    const row = { chatid, courseid, name, message, timecreated: this.clock.now(this.siteId) };
    const hasLeft = await this.sync.submit(row, this.siteId);
    await this.readUnsent();
    if (hasLeft) {
      this.said.update((said) => [...said, row]);
    }
  }

  /** Calls somebody who is there. */
  async beep(userId: number): Promise<void> {
    await this.chats.inSession(this.getChatId(), this.siteId, (id) =>
      this.chats.sendMessage(id, '', userId, this.siteId),
    );
  }

  /** Whether it is among the messages of the site, though the answer to its own call is late or was lost. */
  hasCome(row: AddonModChatOfflineMessage): boolean {
    const { text } = this.sync.describe(row);
    return this.messages().some(
      ({ id, userid, system, message, timestamp }) =>
        !system &&
        userid === this.userId &&
        message === text &&
        (timestamp + 1) * 1000 > row.timecreated &&
        this.sync.arrived.canBe(id, row, this.siteId),
    );
  }

  async readUnsent(): Promise<void> {
    const chatId = this.getChatId();
    const refused = await this.sync.getRefused(chatId, this.siteId);
    this.waiting.set((await this.sync.getStored(chatId, this.siteId)).filter(isWaiting));
    this.refused.set(refused);
  }

  /** What was asked before does not bring what was said since. */
  async endPolling(): Promise<void> {
    await this.polling?.catch(() => undefined);
  }

  private async look(): Promise<boolean> {
    const [chatId, { siteId }] = [this.getChatId(), this];
    // What the site has already would show twice.
    const sending = this.waiting().length
      ? this.sync.syncStored(chatId, siteId)
      : this.sync.waitForSync(chatId, siteId);
    await sending.catch(() => undefined);
    return this.chats.inSession(
      chatId,
      siteId,
      (id) => this.fetchMessages(id),
      () => true,
    );
  }

  private async fetchMessages(sessionId: string): Promise<boolean> {
    const said = this.said();
    const { messages, chatnewlasttime } = await this.chats.getLatestMessages(sessionId, this.lastTime, this.siteId);
    const known = new Set(this.messages().map(({ id }) => id));
    const latest = messages.filter(({ id }) => !known.has(id));
    const complete = await this.chats.getMessagesUserData(latest, this.getCourseId(), this.siteId).catch(() => latest);
    await this.readUnsent();
    this.messages.update((earlier) => [...earlier, ...complete]);
    this.said.update((later) => later.filter((row) => !said.includes(row)));
    this.lastTime = chatnewlasttime || this.lastTime;
    return latest.length > 0;
  }
}
