import type { SiteAnswer } from '@contract/functions';
import type { CoreSite } from '@core/sites/site';
import { CONVERSATIONS } from './messages.keys';

/** Messages on one page of a conversation. */
export const LIMIT_MESSAGES = 20;

const NONE_HELD = { receivedUnreadOffset: 0, receivedReadOffset: 0, sentUnreadOffset: 0, sentReadOffset: 0 };

/** Asks for one page. The offsets count what the caller holds of each kind of message. */
export function readConversation(
  site: CoreSite,
  userid: number,
  offsets = NONE_HELD,
  limit = LIMIT_MESSAGES,
): Promise<SiteAnswer<'core_message_get_conversation'>> {
  return site.read(
    'core_message_get_conversation',
    { userid, ...offsets, limit },
    // However much is asked for, the end of a conversation is stored once.
    { cacheKey: conversationKey(userid), getCacheUsingCacheKey: !Object.values(offsets).some(Boolean) },
  );
}

export function conversationKey(userId: number): string {
  return `${CONVERSATIONS}with:${userId}#`;
}
