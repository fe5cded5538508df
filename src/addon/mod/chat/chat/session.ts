import { inject, signal } from '@angular/core';
import { CoreError } from '@core/services/error';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type AddonModChatMessage, AddonModChatProvider } from '../chat.service';

/** What somebody sees and says in a chat, from entering it until they leave. */
export class AddonModChatSession {
  readonly messages = signal<readonly AddonModChatMessage[]>([]);
  /** The site ends a session from which it hears nothing. Another one takes its place then. */
  id = '';

  private readonly chats = inject(AddonModChatProvider);
  /** What is under way when the user changes accounts belongs to this one. */
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private lastTime = 0;
  private polling?: Promise<boolean>;
  private unanswered?: { readonly content: string; readonly callid: string };

  constructor(
    private readonly getChatId: () => number,
    private readonly getCourseId: () => number,
  ) {}

  async login(): Promise<void> {
    this.id = await this.chats.loginUser(this.getChatId(), this.siteId);
  }

  /** Answers whether there is something new. */
  async fetchMessages(): Promise<boolean> {
    const { messages, chatnewlasttime } = await this.chats.getLatestMessages(this.id, this.lastTime, this.siteId);
    const known = new Set(this.messages().map(({ id }) => id));
    const latest = messages.filter(({ id }) => !known.has(id));
    const complete = await this.chats.getMessagesUserData(latest, this.getCourseId(), this.siteId).catch(() => latest);
    this.messages.update((earlier) => [...earlier, ...complete]);
    this.lastTime = chatnewlasttime || this.lastTime;
    return latest.length > 0;
  }

  /** The same, in a new session when the old one fails. Whoever asks while it runs gets the same answer. */
  poll(): Promise<boolean> {
    this.polling ??= this.fetchMessages()
      .catch(() => this.login().then(() => this.fetchMessages()))
      .finally(() => (this.polling = undefined));
    return this.polling;
  }

  /** @param beepId the user to call, with an empty text */
  async sendMessage(text: string, beepId = 0): Promise<void> {
    const message = this.textUtils.escapeLines(text);
    try {
      await this.sendOnce(message, beepId);
    } catch (error) {
      if (!(error instanceof CoreError && error.errorcode === 'notfound')) {
        throw error;
      }
      await this.login();
      await this.sendOnce(message, beepId);
    }
    // What was asked before does not bring it.
    await this.polling?.catch(() => undefined);
  }

  /** The site may have the message although its answer was lost. Sent again, it does not come twice, in another session either. */
  private async sendOnce(message: string, beepId: number): Promise<void> {
    const content = `${beepId} ${message}`;
    const callid = this.unanswered?.content === content ? this.unanswered.callid : crypto.randomUUID();
    this.unanswered = undefined;
    try {
      await this.chats.sendMessage(this.id, message, beepId, this.siteId, callid);
    } catch (error) {
      if (CoreError.isSilence(error)) {
        this.unanswered = { content, callid };
      }
      throw error;
    }
  }
}
