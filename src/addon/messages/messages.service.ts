import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import type { Message } from '@contract/messages';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isWaiting } from '@core/sync/row-state';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonMessagesOfflineProvider } from './messages-offline.service';
import { AddonMessagesSync } from './messages-sync.service';
import { CONVERSATIONS, PEOPLE, PREFERENCES } from './messages.keys';
import type {
  AddonMessagesContact,
  AddonMessagesDiscussion,
  AddonMessagesGetDiscussionResult,
  AddonMessagesMessage,
  AddonMessagesOfflineMessage,
  AddonMessagesSearchResult,
  AddonMessagesSendMessageResult,
} from './messages.records';
import { LIMIT_MESSAGES, conversationKey, readConversation } from './read-conversation';

const LIST = `${CONVERSATIONS}list`;
const UNREAD = `${CONVERSATIONS}unread`;
const FOUND = `${CONVERSATIONS}found`;
const FOUND_PEOPLE = `${PEOPLE}found`;

/** Private messages between the user and others, who may be contacts or blocked. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesProvider {
  /** Milliseconds between two looks at an open conversation. */
  static readonly POLL_INTERVAL = 5000;
  static readonly LIMIT_MESSAGES = LIMIT_MESSAGES;
  /** Of the local notifications that a computer shows for new messages. */
  static readonly PUSH_SIMULATION_COMPONENT = 'AddonMessagesPushSimulation';

  /** Event: the last message of a conversation is another one. */
  static readonly NEW_MESSAGE_EVENT = 'addon_messages_new_message';
  /** Event: messages of a conversation were marked as read. */
  static readonly READ_CHANGED_EVENT: CoreEventName<{ readonly userId: number }> = 'addon_messages_read_changed';
  /** Event: there may be new messages. */
  static readonly READ_CRON_EVENT = 'addon_messages_read_cron';
  /** Event: a row of one of the lists was tapped. */
  static readonly SPLIT_VIEW_LOAD_EVENT = 'addon_messages_split_view_load';
  /** Event: the user has decided something about the user `userId`. */
  static readonly CONTACT_CHANGED_EVENT: CoreEventName<{ readonly userId: number }> = 'addon_messages_contact_changed';

  private readonly clock = inject(CoreSiteClock);
  private readonly events = inject(CoreEventsProvider);
  private readonly offline = inject(AddonMessagesOfflineProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonMessagesSync);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly users = inject(CoreUserProvider);
  /** Of the last message that was sent from each account. */
  private readonly lastTimes = new Map<string, number>();

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('core_message_get_conversations');
  }

  /**
   * One page of the conversation, from the newest message backwards. The offsets count what the caller holds of each kind
   * of message. What waits on the device comes along unless `excludePending` is true.
   *
   * @param limit more than usual for whoever reads again what shows already
   */
  async getDiscussion(
    userid: number,
    excludePending = false,
    receivedUnreadOffset = 0,
    receivedReadOffset = 0,
    sentUnreadOffset = 0,
    sentReadOffset = 0,
    siteId?: string,
    limit = AddonMessagesProvider.LIMIT_MESSAGES,
  ): Promise<AddonMessagesGetDiscussionResult> {
    const site = await this.sites.getSite(siteId);
    const offsets = { receivedUnreadOffset, receivedReadOffset, sentUnreadOffset, sentReadOffset };
    const stored = excludePending ? [] : await this.getStored(userid, site);
    const answer = await readConversation(site, userid, offsets, limit).catch((error) => {
      // Whoever begins a conversation without a network finds again what waits.
      if (stored.length && CoreError.isSilence(error)) {
        return undefined;
      }
      throw error;
    });
    const { messages: read, canLoadMore } = answer ?? { messages: [], canLoadMore: false };
    const messages = this.sortMessages(read.map(toRecord));
    const page = canLoadMore ? messages.slice(-countOfOneKind(messages)) : messages;
    const isOld = !answer || site.whyOld(answer);
    // A new answer has what the site has taken.
    const missing = stored.filter(
      (message) => (message.pending || message.refused || isOld) && !this.hasArrived(message, page, site.getId()),
    );
    return { messages: [...page, ...missing], canLoadMore };
  }

  async invalidateDiscussionCache(userId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(conversationKey(userId));
  }

  /** In place, oldest first. */
  sortMessages<Item extends Pick<AddonMessagesMessage, 'id' | 'timecreated'>>(messages: Item[]): Item[] {
    return messages.sort(
      (one, other) => one.timecreated - other.timecreated || (one.id ?? Infinity) - (other.id ?? Infinity) || 0,
    );
  }

  /** What a conversation shows of a message that the site does not have yet. */
  toPendingMessage(
    { touserid, smallmessage, timecreated }: AddonMessagesOfflineMessage,
    site = this.sites.getCurrentSite(),
  ): AddonMessagesMessage {
    const text = this.textUtils.escapeLines(smallmessage);
    const useridfrom = site?.getUserId() ?? 0;
    return { useridfrom, useridto: touserid, smallmessage, text, timecreated, read: 0, pending: true };
  }

  /** A message that the site did not take now stays on the device, and in its place in the conversation. */
  async sendMessage(
    touserid: number,
    smallmessage: string,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<AddonMessagesSendMessageResult> {
    // They leave by their time, which two of them never share.
    const timecreated = Math.max(this.clock.now(siteId), (this.lastTimes.get(siteId) ?? 0) + 1);
    this.lastTimes.set(siteId, timecreated);
    const message = { touserid, smallmessage, timecreated };
    return { sent: await this.sync.submit(message, siteId), message };
  }

  async markMessageRead(messageid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_message_mark_message_read', { messageid });
    await site.ageAnswersStartingWith(CONVERSATIONS);
  }

  isMarkAllMessagesReadEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_message_mark_all_messages_read') ?? false;
  }

  /** `userid` is the sender. */
  async markAllMessagesRead(userid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_message_mark_all_messages_read', { userid });
    await site.ageAnswersStartingWith(CONVERSATIONS);
  }

  /** For this user only. */
  async deleteMessage(message: AddonMessagesMessage, siteId?: string): Promise<void> {
    if (message.id === undefined) {
      const { useridto: touserid, smallmessage, timecreated } = message;
      await this.sync.withdraw({ touserid, smallmessage, timecreated }, siteId);
    } else {
      const site = await this.sites.getSite(siteId);
      try {
        await site.write('core_message_delete_message', { messageid: message.id }, { outdates: CONVERSATIONS });
      } catch (error) {
        if (!isGone(error)) {
          throw error;
        }
      }
    }
  }

  /** Newest first, also by what waits on the device. */
  async getDiscussions(siteId?: string): Promise<AddonMessagesDiscussion[]> {
    const site = await this.sites.getSite(siteId);
    const { discussions } = await site.read('core_message_get_conversations', {}, { cacheKey: LIST });
    const people = discussions.map(({ message, ...person }) => ({ ...person, id: message.user }));
    await this.users.rememberFaces(people, siteId);
    const rows = new Map(discussions.map((row) => [row.message.user, withMilliseconds(row)]));
    for (const stored of await this.offline.find({}, siteId)) {
      const { touserid: user, smallmessage: message, timecreated } = stored;
      const row = rows.get(user) ?? (await this.startDiscussion(user, site.getId()));
      if (isWaiting(stored) || timecreated > row.message.timecreated) {
        rows.set(user, { ...row, message: { user, message, timecreated } });
      }
    }
    return [...rows.values()].sort((one, other) => other.message.timecreated - one.message.timecreated);
  }

  async invalidateDiscussionsCache(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(LIST);
  }

  /** Newest first. */
  async searchMessages(text: string, siteId?: string): Promise<AddonMessagesSearchResult[]> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(FOUND);
    const { results } = await site.read('core_message_search_messages', { text }, { cacheKey: FOUND });
    const people = results.map(({ userid: id, ...person }) => ({ ...person, id }));
    await this.users.rememberFaces(people, siteId);
    return results;
  }

  isMessageCountEnabled(): boolean {
    return canCount(this.sites.getCurrentSite());
  }

  /** Asks the site how many conversations hold something new. */
  async getUnreadConversationsCount(siteId?: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    if (!canCount(site)) {
      await this.invalidateDiscussionsCache(siteId);
      return (await this.getDiscussions(siteId)).filter(({ unread }) => unread).length;
    }
    await site.invalidateWsCacheForKey(UNREAD);
    const read = () => site.read('core_message_get_unread_count', {}, { cacheKey: UNREAD });
    return (await site.preferNewAnswers(read)).count;
  }

  /** What others have written and the user has not seen. */
  async getUnreadReceivedMessages(siteId?: string): Promise<Message[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${UNREAD}-messages` };
    await site.invalidateWsCacheForKey(options.cacheKey);
    return (await site.read('core_message_get_unread_messages', {}, options)).messages.map(toRecord);
  }

  async getContacts(siteId?: string): Promise<SiteAnswer<'core_message_get_contacts'>['contacts']> {
    const site = await this.sites.getSite(siteId);
    const { contacts } = await site.read('core_message_get_contacts', {}, { cacheKey: `${PEOPLE}contacts` });
    await this.users.rememberFaces([...contacts.contacts, ...contacts.blocked], siteId);
    return contacts;
  }

  async invalidateContactsCache(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(PEOPLE);
  }

  async searchContacts(text: string, siteId?: string): Promise<AddonMessagesContact[]> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(FOUND_PEOPLE);
    const { users } = await site.read('core_message_search_users', { text }, { cacheKey: FOUND_PEOPLE });
    await this.users.rememberFaces(users, siteId);
    return users;
  }

  async isContact(userid: number, siteId?: string): Promise<boolean> {
    return (await this.getContactState(userid, siteId)).iscontact;
  }

  async isBlocked(userid: number, siteId?: string): Promise<boolean> {
    return (await this.getContactState(userid, siteId)).isblocked;
  }

  addContact(userid: number, siteId?: string): Promise<void> {
    return this.decide(userid, siteId, (site) =>
      site.write('core_message_add_contact', { userid }, { outdates: PEOPLE }),
    );
  }

  removeContact(userid: number, siteId?: string): Promise<void> {
    return this.decide(userid, siteId, (site) =>
      site.write('core_message_delete_contact', { userid }, { outdates: PEOPLE }),
    );
  }

  blockContact(userid: number, siteId?: string): Promise<void> {
    return this.setBlocked(userid, true, siteId);
  }

  unblockContact(userid: number, siteId?: string): Promise<void> {
    return this.setBlocked(userid, false, siteId);
  }

  isMessagePreferencesEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_message_get_preferences') ?? false;
  }

  async getMessagePreferences(siteId?: string): Promise<SiteAnswer<'core_message_get_preferences'>> {
    return (await this.sites.getSite(siteId)).read('core_message_get_preferences', {}, { cacheKey: PREFERENCES });
  }

  async invalidateMessagePreferences(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(PREFERENCES);
  }

  private async getStored(userId: number, site: CoreSite): Promise<readonly AddonMessagesMessage[]> {
    const stored = await this.sync.getStored(userId, site.getId());
    const refused = stored.some(isRefused) ? await this.sync.getRefused(userId, site.getId()) : [];
    return stored.map((row) => ({
      ...this.toPendingMessage(row, site),
      pending: isWaiting(row),
      tried: isWaiting(row) && row.tried,
      refused: refused.find(({ key }) => key === this.sync.store.nameRow(row)),
    }));
  }

  /** Whether it is among those of the site, though the answer to its call is late or was lost. */
  private hasArrived(sent: AddonMessagesMessage, messages: readonly Message[], siteId: string): boolean {
    const isSame = ({ id, useridfrom, smallmessage, timecreated }: Message) =>
      useridfrom === sent.useridfrom &&
      smallmessage === sent.smallmessage &&
      timecreated + 1000 > sent.timecreated &&
      this.sync.arrived.canBe(id, sent, siteId);
    return sent.tried === true && messages.some(isSame);
  }

  /** Nobody has heard of this conversation yet. */
  private async startDiscussion(userId: number, siteId: string): Promise<AddonMessagesDiscussion> {
    const { fullname, profileimageurl } = (await this.users.getProfiles([userId], undefined, siteId)).get(userId)!;
    return { fullname, profileimageurl, unread: false, message: { user: userId, message: '', timecreated: 0 } };
  }

  private async getContactState(
    userid: number,
    siteId?: string,
  ): Promise<SiteAnswer<'core_message_get_contact_state'>> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_message_get_contact_state', { userid }, { cacheKey: `${PEOPLE}state` });
  }

  private setBlocked(userid: number, blocked: boolean, siteId?: string): Promise<void> {
    return this.decide(userid, siteId, (site) =>
      site.write('core_message_mark_user_blocked', { userid, blocked }, { outdates: PEOPLE }),
    );
  }

  private async decide(
    userId: number,
    siteId: string | undefined,
    tell: (site: CoreSite) => Promise<unknown>,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await tell(site);
    this.events.trigger(AddonMessagesProvider.CONTACT_CHANGED_EVENT, { userId }, site.getId());
  }
}

function canCount(site?: CoreSite): boolean {
  return site?.wsAvailable('core_message_get_unread_count') ?? false;
}

/** Whether the message was deleted on another device, or under another tab. */
function isGone(error: unknown): boolean {
  return CoreError.hasCode(error, 'notfound');
}

/** The site answers so many of each kind. Only so many of the newest of them all are without a gap. */
function countOfOneKind(messages: readonly Message[]): number {
  const counts: Record<string, number> = {};
  for (const { useridfrom, read } of messages) {
    const kind = `${useridfrom} ${read}`;
    counts[kind] = (counts[kind] ?? 0) + 1;
  }
  return Math.max(...Object.values(counts));
}

function toRecord(message: Message): Message {
  return { ...message, timecreated: message.timecreated * 1000 };
}

function withMilliseconds({ message, ...row }: AddonMessagesDiscussion): AddonMessagesDiscussion {
  return { ...row, message: { ...message, timecreated: message.timecreated * 1000 } };
}
