import { type Signal, signal } from '@angular/core';
import { CoreTurns } from '@core/services/turns';
import type { AddonMessagesMessage } from '../messages.records';
import { AddonMessagesProvider } from '../messages.service';

const { LIMIT_MESSAGES } = AddonMessagesProvider;
/** So many new ones come with what is read again. */
const NEW = 10;
/**
 * Of the messages that show, so many are read again at each look. What was deleted elsewhere before them stays until the
 * page opens the next time, and a long conversation costs no more than a short one.
 */
const MOST_AGAIN = 5 * LIMIT_MESSAGES;
/** Whoever finds more new messages looks for the first one alone. */
const MOST_UNREAD = 5 * LIMIT_MESSAGES;

/** What the page of a conversation shows: all from one message on, and what waits on the device. */
export class AddonMessagesShownMessages {
  /** Oldest first. */
  readonly messages = signal<readonly AddonMessagesMessage[]>([]);
  /** There are older ones. */
  readonly canLoadMore = signal(false);
  /** Id of the message above which the new ones are announced; 0 until that is known, -1 when there is none. */
  readonly unreadMessageFrom = signal(0);

  /** What one reading finds is where the next one begins. */
  private readonly turns = new CoreTurns();

  constructor(
    private readonly provider: AddonMessagesProvider,
    private readonly userId: Signal<number>,
    private readonly siteId: string,
  ) {}

  /**
   * Reads the last ones anew, with what is new. Does nothing, and answers so, when that is not wanted any more.
   *
   * @param isSent finds what the page shows by itself; all else shows even then if nothing did before
   */
  refresh(isWanted: () => boolean, isSent: (message: AddonMessagesMessage) => boolean): Promise<boolean> {
    return this.turns.take(() => this.readAgain(MOST_AGAIN, isWanted, isSent));
  }

  /** Reads one page more. */
  addOlder(): Promise<void> {
    return this.turns.take(async () => {
      if (!(await this.readOlder())) {
        // The site counts otherwise by now: the other one has read, or deleted, what was counted here.
        await this.readAgain(Infinity);
        await this.readOlder();
      }
    });
  }

  remove(message: AddonMessagesMessage): void {
    this.messages.update((messages) => messages.filter((other) => !isSame(other, message)));
  }

  /** Answers whether the site has marked any. */
  async markAsRead(): Promise<boolean> {
    if (!this.getReceived().some(isUnread)) {
      return false;
    }
    await this.setUnreadLabelPosition();
    // What is read meanwhile would count otherwise than the site.
    return this.turns.take(() => this.markUnread());
  }

  /** For good: the user has seen them. */
  hideUnreadLabel(): void {
    if (this.unreadMessageFrom() > 0) {
      this.unreadMessageFrom.set(-1);
    }
  }

  /** Above the first unread message, which may lie further up. There is none when all are unread. */
  private async setUnreadLabelPosition(): Promise<void> {
    if (this.unreadMessageFrom()) {
      return;
    }
    try {
      while (this.getReceived().every(isUnread) && this.canLoadMore() && this.messages().length < MOST_UNREAD) {
        await this.addOlder();
      }
    } catch {
      // The messages are there, if without a mark.
    }
    const received = this.getReceived();
    const first = received.find((message, row) => isUnread(message) && received[row - 1]?.read);
    this.unreadMessageFrom.set(first?.id ?? -1);
  }

  private async markUnread(): Promise<boolean> {
    const unread = this.getReceived().filter(isUnread);
    const calls = this.provider.isMarkAllMessagesReadEnabled()
      ? [this.provider.markAllMessagesRead(this.userId(), this.siteId).then(() => unread)]
      : unread.map((message) => this.provider.markMessageRead(message.id!, this.siteId).then(() => [message]));
    const results = await Promise.allSettled(calls);
    const marked = results.flatMap((result) => (result.status === 'fulfilled' ? result.value : []));
    marked.forEach((message) => (message.read = 1));
    return marked.length > 0;
  }

  private getReceived(): AddonMessagesMessage[] {
    return this.messages().filter(({ useridfrom }) => useridfrom === this.userId());
  }

  /** Answers whether there was anything new in it. */
  private async readOlder(): Promise<boolean> {
    const { messages, canLoadMore } = await this.readPage(this.messages().filter(isOnSite));
    const older = getNew(messages, this.messages());
    this.show([...older, ...this.messages()]);
    this.canLoadMore.set(canLoadMore);
    return older.length > 0 || !canLoadMore;
  }

  /** From the end back over so many messages that show. */
  private async readAgain(
    count: number,
    isWanted = () => true,
    isSent?: (message: AddonMessagesMessage) => boolean,
  ): Promise<boolean> {
    const shown = this.messages().filter(isOnSite);
    const again = shown.slice(-count);
    const [first] = again;
    const isReached = (message: AddonMessagesMessage) => message.id === first?.id || isBefore(message, first);
    const read: AddonMessagesMessage[] = [];
    let canLoadMore: boolean;
    do {
      const page = await this.readPage(read, first ? again.length + NEW - read.length : 0);
      canLoadMore = page.canLoadMore;
      read.push(...getNew(page.messages, read));
    } while (first && canLoadMore && !read.some(isReached));
    if (!isWanted()) {
      if (!this.messages().length) {
        this.show(read.filter((message) => !isSent?.(message)));
        this.canLoadMore.set(canLoadMore);
      }
      return false;
    }
    const older = shown.slice(0, shown.length - again.length);
    const current = read.filter((message) => !isBefore(message, first));
    this.show([...older, ...getNew(current, older)]);
    if (!older.length) {
      this.canLoadMore.set(canLoadMore || current.length < read.length);
    }
    return true;
  }

  /** The next messages before those that are there. What waits on the device comes with the first ones. */
  private readPage(
    messages: readonly AddonMessagesMessage[],
    limit = 0,
  ): ReturnType<AddonMessagesProvider['getDiscussion']> {
    const count = (isReceived: boolean, read: number) =>
      messages.filter(
        (message) =>
          isOnSite(message) && (message.useridfrom === this.userId()) === isReceived && message.read === read,
      ).length;
    return this.provider.getDiscussion(
      this.userId(),
      messages.length > 0,
      count(true, 0),
      count(true, 1),
      count(false, 0),
      count(false, 1),
      this.siteId,
      Math.max(limit, LIMIT_MESSAGES),
    );
  }

  /** Thousands of rows are looked through only when there is something new. */
  private show(messages: AddonMessagesMessage[]): void {
    const before = this.messages();
    // What waits arrives after all that is there.
    const sorted = this.provider
      .sortMessages(messages)
      .sort((one, other) => Number(one.pending ?? false) - Number(other.pending ?? false));
    if (sorted.length === before.length && sorted.every((message, row) => isSame(message, before[row]))) {
      before.forEach((message, row) => (message.read = sorted[row].read));
    } else {
      this.messages.set(sorted);
    }
  }
}

function isUnread({ read }: AddonMessagesMessage): boolean {
  return !read;
}

function isOnSite({ id }: AddonMessagesMessage): boolean {
  return id !== undefined;
}

function isBefore(message: AddonMessagesMessage, other?: AddonMessagesMessage): boolean {
  return other !== undefined && isOnSite(message) && message.timecreated < other.timecreated;
}

function isSame(message: AddonMessagesMessage, other: AddonMessagesMessage): boolean {
  return message.id === other.id && (isOnSite(message) || describe(message) === describe(other));
}

/** Of a message that lies on the device. */
function describe({ timecreated, pending, refused }: AddonMessagesMessage): string {
  return [timecreated, pending, refused?.reason].join();
}

/** New messages push others into the next page, which then come twice. */
function getNew(
  messages: readonly AddonMessagesMessage[],
  known: readonly AddonMessagesMessage[],
): AddonMessagesMessage[] {
  const ids = new Set(known.map(({ id }) => id));
  return messages.filter((message) => !isOnSite(message) || !ids.has(message.id));
}
