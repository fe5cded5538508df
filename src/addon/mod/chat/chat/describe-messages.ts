/*
 * Turns the site's messages into rows that say whether a new day begins, who wrote them and what
 * kind they are. Each message keeps its place, even one without a kind, so counts and positions
 * match those of the messages.
 */
import type { CoreMessageAuthor } from '@core/components/messages/message';
import type { AddonModChatMessage } from '../chat.service';

export interface AddonModChatRow extends AddonModChatMessage {
  /** The first one of its day. */
  readonly isNewDay: boolean;
  readonly author?: CoreMessageAuthor;
  /** Missing for what the user is not shown, such as a beep for somebody else. */
  readonly kind?: 'enter' | 'exit' | 'beep' | 'message';
}

const BEEP = /^beep (\d+)$/;

export function describeMessages(messages: readonly AddonModChatMessage[], userId: number): readonly AddonModChatRow[] {
  let lastDay = '';
  return messages.map((message) => {
    // Timestamps are in seconds, while `Date` takes milliseconds. The day is that of the device's
    // time zone, and is compared only with the message just before, so the messages must come in
    // order of time.
    const day = new Date(message.timestamp * 1000).toDateString();
    const isNewDay = day !== lastDay;
    lastDay = day;
    const { userfullname: fullname, userprofileimageurl: picture } = message;
    const author = fullname ? { fullname, picture } : undefined;
    return { ...message, isNewDay, author, kind: kindOf(message, userId) };
  });
}

function kindOf({ system, message }: AddonModChatMessage, userId: number): AddonModChatRow['kind'] {
  if (system) {
    return message === 'enter' || message === 'exit' ? message : undefined;
  }
  // For user 7, "beep 7" is a beep and "beep 8" gets no kind, while "beep 7 now" does not match
  // and is an ordinary message.
  const [, called] = BEEP.exec(message) ?? [];
  if (called) {
    return Number(called) === userId ? 'beep' : undefined;
  }
  return 'message';
}
