import { type Signal, signal } from '@angular/core';
import { latest } from './latest';
import { CoreReading } from './reading';

/** The part of Ionic's refresher that pages use. */
export interface CoreRefresher {
  complete(): unknown;
}

/**
 * What a screen reads from the site as a whole, and reads again when it may have changed:
 *
 *     protected readonly badges = new CoreContent(() => this.provider.getBadges(), [], 'addon.badges.errorgetbadges');
 *
 *     <core-loading [hideUntil]="badges.loaded()" [reading]="badges.reading">
 *
 * It is made with the component that shows it. An answer that a later reading has overtaken is dropped.
 */
export class CoreContent<Value> {
  readonly reading = new CoreReading(() => this.load());
  readonly value: Signal<Value>;
  /** Whether the first reading has ended, in whatever way. */
  readonly loaded: Signal<boolean>;

  private readonly newest;
  private readonly hasEnded = signal(false);
  private readonly latest = latest();

  /** @param defaultError key of the text for an error without one */
  constructor(
    private readonly read: () => Promise<Value>,
    before: Value,
    private readonly defaultError: string,
  ) {
    this.newest = signal(before);
    this.value = this.newest.asReadonly();
    this.loaded = this.hasEnded.asReadonly();
  }

  /** Never fails. After a failure the user keeps what was shown. */
  async load(): Promise<void> {
    await this.latest(
      () => this.reading.knownFirst(this.read),
      (value) => {
        this.reading.succeeded();
        this.newest.set(value);
      },
      (error) => this.reading.failed(error, this.defaultError),
    );
    this.hasEnded.set(true);
  }

  /** Once the user has pulled the screen down. `invalidate` marks what was read as old. */
  async refresh(refresher: CoreRefresher, invalidate: () => Promise<unknown>): Promise<void> {
    await invalidate().catch(() => undefined);
    await this.load();
    refresher.complete();
  }
}
