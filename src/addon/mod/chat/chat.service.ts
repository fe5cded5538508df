import { Injectable, inject } from '@angular/core';
import type { Chat, ChatMessage } from '@contract/chat';
import type { SiteAnswer } from '@contract/functions';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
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

  constructor() {
    super(AddonModChatProvider.COMPONENT, 'mod_chat_get_chats_by_courses');
  }

  /** Enters the chat. Gives the id of the session, which the site ends when it hears nothing any more. */
  async loginUser(chatid: number, siteId?: string): Promise<string> {
    const site = await this.sites.getSite(siteId);
    const { sessionid } = await site.write('mod_chat_start_session', { chatid });
    return sessionid;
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
   * @param callid that of an earlier try to which the site did not answer
   */
  async sendMessage(sessionid: string, message: string, beepid = 0, siteId?: string, callid?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_chat_add_message', { sessionid, message, beepid }, { callid });
  }

  async getChatUsers(sessionid: string, siteId?: string): Promise<SiteAnswer<'mod_chat_get_users'>> {
    const site = await this.sites.getSite(siteId);
    return site.write('mod_chat_get_users', { sessionid });
  }

  protected sendView(site: CoreSite, chatid: number): Promise<unknown> {
    return site.write('mod_chat_log_view', { chatid });
  }
}
