import { Injectable, signal } from '@angular/core';
import { TABS, type TabMessage } from './entrance';
import { isStorageRefused } from './files/folders';

export type TabState = 'asking' | 'owner' | 'elsewhere';

type OpenAddress = (address: string) => void;

/** Milliseconds that a tab which is loaded anew may take to let go of the databases. */
const RELOAD_TIME = 200;
/** Milliseconds in which a tab that is awake answers another one. */
const ANSWER_TIME = 3000;
/** Milliseconds for each saver, so that none can keep the databases for good. */
const SAVE_TIME = 3000;

/** One tab at a time owns the databases, whose files cannot be opened twice, and the periodic work. */
@Injectable({ providedIn: 'root' })
export class TabOwner {
  private readonly currentState = signal<TabState>('asking');
  readonly state = this.currentState.asReadonly();

  private readonly channel = new BroadcastChannel(TABS);
  private readonly savers: (() => void | Promise<void>)[] = [];
  private readonly owner = defer<void>();
  private readonly openAddress = defer<OpenAddress>();
  private release = () => {};
  private readonly asked = this.ask();

  constructor() {
    this.channel.addEventListener('message', ({ data }: MessageEvent<TabMessage>) => this.hear(data));
    addEventListener('pageshow', ({ persisted }) => persisted && startAnew());
  }

  /** Resolves when this tab owns the databases, and never while another one has them. */
  whenOwner(): Promise<void> {
    return this.owner.promise;
  }

  /**
   * Takes the databases from the tab that has them and starts anew, since that tab may have changed what this one
   * remembers. When it does not answer, this one waits until it is closed.
   *
   * In a private window that tab may have all that it knows in its memory, and would lose it. So each has its own there.
   */
  async takeOver(): Promise<void> {
    if (await isStorageRefused()) {
      this.own();
      return;
    }
    this.channel.postMessage({ type: 'hand over' } satisfies TabMessage);
    await this.acquire();
    location.reload();
  }

  /** What is done before another tab takes over, what was registered last first. */
  onTaken(save: () => void | Promise<void>): void {
    this.savers.unshift(save);
  }

  /** Hands a link or a finished browser sign-in to the owning tab. Answers whether there is one that took it. */
  async handOver(address: string): Promise<boolean> {
    await this.asked;
    if (this.state() === 'owner') {
      return false;
    }
    const taken = defer<boolean>();
    const listening = new AbortController();
    const hear = ({ data }: MessageEvent<TabMessage>) => {
      if (data.type === 'opened' && data.address === address) {
        taken.resolve(true);
      }
    };
    this.channel.addEventListener('message', hear, { signal: listening.signal });
    this.channel.postMessage({ type: 'open', address } satisfies TabMessage);
    setTimeout(() => taken.resolve(false), ANSWER_TIME);
    return taken.promise.finally(() => listening.abort());
  }

  /** Addresses that other tabs have handed over. */
  onAddress(open: OpenAddress): void {
    this.openAddress.resolve(open);
  }

  private async ask(): Promise<void> {
    try {
      if (!(await this.acquireAtOnce()) && !(await pause(RELOAD_TIME).then(() => this.acquireAtOnce()))) {
        this.currentState.set('elsewhere');
        return;
      }
    } catch {
      // A browser that refuses locks keeps nothing either, so that there is nothing to share.
    }
    this.own();
  }

  private own(): void {
    this.currentState.set('owner');
    this.owner.resolve();
  }

  private async hear(message: TabMessage): Promise<void> {
    if (this.state() !== 'owner') {
      return;
    }
    if (message.type === 'hand over') {
      await this.leave();
    } else if (message.type === 'open') {
      const open = await this.openAddress.promise;
      this.channel.postMessage({ type: 'opened', address: message.address } satisfies TabMessage);
      open(message.address);
    }
  }

  /** It is 'elsewhere' from the start, so that nobody goes on here with what the other tab will not see. */
  private async leave(): Promise<void> {
    this.currentState.set('elsewhere');
    for (const save of this.savers) {
      try {
        await Promise.race([save(), failAfter(SAVE_TIME)]);
      } catch (error) {
        console.error('Something was not saved for the other tab', error);
      }
    }
    this.release();
  }

  private acquireAtOnce(): Promise<boolean> {
    return this.acquire({ ifAvailable: true });
  }

  /** Holds the lock until `release`. Answers false when it was to be had at once and was not. */
  private acquire(options: LockOptions = {}): Promise<boolean> {
    return new Promise((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        resolve(lock !== null);
        return lock && new Promise<void>((release) => (this.release = release));
      };
      navigator.locks.request(TABS, options, hold).catch(reject);
    });
  }
}

/**
 * The browser has brought the page back as it was left. Its lock is gone, and what it remembers may be of an account that was
 * left since. What is worth keeping it has stored when it was left, and another tab may have taken that.
 */
function startAnew(): void {
  // On a slow network it would stand there until the new page comes.
  document.documentElement.style.display = 'none';
  addEventListener('pagehide', (event) => event.stopImmediatePropagation(), { capture: true });
  location.reload();
}

function defer<Value>(): { promise: Promise<Value>; resolve: (value: Value) => void } {
  let resolve!: (value: Value) => void;
  const promise = new Promise<Value>((done) => (resolve = done));
  return { promise, resolve };
}

function pause(time: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, time));
}

async function failAfter(time: number): Promise<never> {
  await pause(time);
  throw new Error(`It took longer than ${time} ms`);
}
