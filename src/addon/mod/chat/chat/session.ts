import { inject, signal } from '@angular/core';
import { CoreError } from '@core/services/error';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { type AddonModChatMessage, AddonModChatProvider } from '../chat.service';

/** What somebody sees and says in a chat, from entering it until they leave. */
export class AddonModChatSession {
  readonly messages = signal<readonly AddonModChatMessage[]>([]);
  /** The site ends a session from which it hears nothing. Another one takes its place then. */
  id = '';

  private readonly chats = inject(AddonModChatProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private lastTime = 0;
  private polling?: Promise<boolean>;

  constructor(
    private readonly getChatId: () => number,
    private readonly getCourseId: () => number,
  ) {}

  async login(): Promise<void> {
    this.id = await this.chats.loginUser(this.getChatId());
  }

  /** Answers whether there is something new. */
  async fetchMessages(): Promise<boolean> {
    const { messages, chatnewlasttime } = await this.chats.getLatestMessages(this.id, this.lastTime);
    const known = new Set(this.messages().map(({ id }) => id));
    const latest = messages.filter(({ id }) => !known.has(id));
    const complete = await this.chats.getMessagesUserData(latest, this.getCourseId()).catch(() => latest);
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
    const send = () => this.chats.sendMessage(this.id, message, beepId);
    await send().catch(async (error) => {
      if (!(error instanceof CoreError && error.errorcode === 'notfound')) {
        throw error;
      }
      await this.login();
      await send();
    });
    // What was asked before does not bring it.
    await this.polling?.catch(() => undefined);
  }
}
