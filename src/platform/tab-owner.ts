import { Injectable, signal } from '@angular/core';

export type TabState = 'asking' | 'owner' | 'elsewhere';

type Message =
  | { readonly type: 'hand over' }
  | { readonly type: 'open'; readonly address: string }
  | { readonly type: 'opened'; readonly address: string };

const NAME = 'databases';
/** Milliseconds in which a tab that is awake answers another one. */
const ANSWER_TIME = 1000;
const HAND_OVER_TIME = 10_000;

/** One tab at a time owns the databases, whose files cannot be opened twice, and the periodic work. */
@Injectable({ providedIn: 'root' })
export class TabOwner {
  private readonly currentState = signal<TabState>('asking');
  readonly state = this.currentState.asReadonly();

  private readonly channel = new BroadcastChannel(NAME);
  private readonly savers: (() => void | Promise<void>)[] = [];
  private openAddress?: (address: string) => void;
  private release = () => {};
  private wasOwner = false;
  private own!: () => void;
  private readonly owner = new Promise<void>((resolve) => (this.own = resolve));
  private readonly asked = this.ask();

  constructor() {
    this.channel.addEventListener('message', ({ data }: MessageEvent<Message>) => this.hear(data));
  }

  /** Resolves once this tab owns the databases; it may wait for the user to take over. */
  whenOwner(): Promise<void> {
    return this.owner;
  }

  /** Takes the databases from the tab that has them. Fails when that tab does not answer. */
  async takeOver(): Promise<void> {
    this.channel.postMessage({ type: 'hand over' } satisfies Message);
    await this.acquire({ signal: AbortSignal.timeout(HAND_OVER_TIME) });
    if (this.wasOwner) {
      // What this tab remembers may have changed in the other one.
      location.reload();
    } else {
      this.becomeOwner();
    }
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
    return new Promise((resolve) => {
      const timer = setTimeout(() => resolve(false), ANSWER_TIME);
      this.channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
        if (data.type === 'opened' && data.address === address) {
          clearTimeout(timer);
          resolve(true);
        }
      });
      this.channel.postMessage({ type: 'open', address } satisfies Message);
    });
  }

  /** Addresses that other tabs have handed over. */
  onAddress(open: (address: string) => void): void {
    this.openAddress = open;
  }

  private async ask(): Promise<void> {
    if (await this.acquire({ ifAvailable: true })) {
      this.becomeOwner();
    } else {
      this.currentState.set('elsewhere');
    }
  }

  private becomeOwner(): void {
    this.wasOwner = true;
    this.currentState.set('owner');
    this.own();
  }

  private hear(message: Message): void {
    if (this.state() !== 'owner') {
      return;
    }
    if (message.type === 'hand over') {
      void this.leave();
    } else if (message.type === 'open') {
      this.channel.postMessage({ type: 'opened', address: message.address } satisfies Message);
      this.openAddress?.(message.address);
    }
  }

  private async leave(): Promise<void> {
    this.currentState.set('elsewhere');
    for (const save of this.savers) {
      try {
        await save();
      } catch (error) {
        console.error('Something was not saved for the other tab', error);
      }
    }
    this.release();
  }

  /** Holds the lock until `release`. Answers false when it was to be had at once and was not. */
  private acquire(options: LockOptions): Promise<boolean> {
    return new Promise((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        resolve(lock !== null);
        return lock && new Promise<void>((release) => (this.release = release));
      };
      navigator.locks.request(NAME, options, hold).catch(reject);
    });
  }
}
