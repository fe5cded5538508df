import { Injectable, inject } from '@angular/core';
import type { Chat, ChatMessage } from '@contract/chat';
import type { SiteAnswer } from '@contract/functions';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import { CoreError } from '@core/services/error';
import type { CoreSite } from '@core/sites/site';
import { CoreUserProvider } from '@core/user/user.service';

export interface AddonModChatMessage extends ChatMessage {
  /** Missing when nothing is known of the writer. */
  readonly userfullname?: string;
  readonly userprofileimageurl?: string;
}

/** The chat rooms of a site. What is said there is never answered from the device. */
@Injectable({ providedIn: 'root' })
export class AddonModChatProvider extends CoreCourseContentProvider<Chat> {
  static readonly COMPONENT = 'AddonModChat';
  /** In milliseconds. */
  static readonly POLL_INTERVAL = 4000;

  private readonly users = inject(CoreUserProvider);
  /** Ids of the sessions in which the users are, by account and chat. */
  private readonly sessions = new Map<string, string>();

  constructor() {
    super(AddonModChatProvider.COMPONENT, 'mod_chat_get_chats_by_courses');
  }

  /** Enters the chat. Gives the id of the session, which the site ends when it hears nothing any more. */
  async loginUser(chatid: number, siteId?: string): Promise<string> {
    const site = await this.sites.getSite(siteId);
    const { sessionid } = await site.write('mod_chat_start_session', { chatid });
    this.sessions.set(`${site.getId()} ${chatid}`, sessionid);
    return sessionid;
  }

  /**
   * Does it in the session in which the user is. The site ends one from which it hears nothing: after an error that says
   * so it is done again in a new one.
   */
  async inSession<Result>(
    chatId: number,
    siteId: string,
    work: (sessionId: string, isAgain: boolean) => Promise<Result>,
    isOver = hasEnded,
  ): Promise<Result> {
    const sessionId = this.sessions.get(`${siteId} ${chatId}`) ?? (await this.loginUser(chatId, siteId));
    try {
      return await work(sessionId, false);
    } catch (error) {
      if (!isOver(error)) {
        throw error;
      }
      return work(await this.loginUser(chatId, siteId), true);
    }
  }

  /**
   * What was written since, in seconds; 0 for everything. Times are whole seconds, in which more may have been written
   * since: messages of the last one come again.
   */
  async getLatestMessages(
    sessionid: string,
    since: number,
    siteId?: string,
  ): Promise<SiteAnswer<'mod_chat_get_messages'>> {
    const site = await this.sites.getSite(siteId);
    return site.write('mod_chat_get_messages', { sessionid, lasttime: Math.max(0, since - 1) });
  }

  /** The same messages with the names and pictures of their writers. */
  async getMessagesUserData(
    messages: readonly ChatMessage[],
    courseId: number,
    siteId?: string,
  ): Promise<readonly AddonModChatMessage[]> {
    const writers = await this.users.getProfiles([...new Set(messages.map(({ userid }) => userid))], courseId, siteId);
    return messages.map((message) => {
      const { fullname, profileimageurl } = writers.get(message.userid) ?? {};
      return { ...message, userfullname: fullname, userprofileimageurl: profileimageurl };
    });
  }

  /**
   * @param message HTML; empty for a beep, which calls the user of that id
   * @param callid names the message, so that it comes only once
   * @returns its id
   */
  async sendMessage(sessionid: string, message: string, beepid = 0, siteId?: string, callid?: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    return (await site.write('mod_chat_add_message', { sessionid, message, beepid }, { callid })).messageid;
  }

  async getChatUsers(sessionid: string, siteId?: string): Promise<SiteAnswer<'mod_chat_get_users'>> {
    const site = await this.sites.getSite(siteId);
    return site.write('mod_chat_get_users', { sessionid });
  }

  protected sendView(site: CoreSite, chatid: number): Promise<unknown> {
    return site.write('mod_chat_log_view', { chatid });
  }
}

function hasEnded(error: unknown): boolean {
  return CoreError.hasCode(error, 'notfound');
}
