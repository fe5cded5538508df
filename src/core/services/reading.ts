import { DestroyRef, Injector, computed, effect, inject, signal } from '@angular/core';
import { CorePage, whenPageShows } from '@core/navigation/page';
import { NetworkReturn } from '@platform/network-return';
import { CoreDomUtilsProvider } from './dom-utils.service';
import { CoreScreens } from './screens.service';
import { takesLong } from './takes-long';

/** After so long, in milliseconds, a list that nobody has seen meanwhile tells of yesterday. */
const LONG_ABSENCE = 30 * 60_000;

export interface CoreReadingFailure {
  readonly error: unknown;
  /** Key of the text for an error without one. */
  readonly defaultError: string;
}

/**
 * What became of the content that a screen reads from the site:
 *
 *     protected readonly reading = new CoreReading(() => this.fetchCourses());
 *
 *     <core-loading [hideUntil]="loaded()" [reading]="reading">
 *
 * While there is nothing to show `core-loading` tells why, and reads again. What is on the screen stays when a later
 * reading fails.
 */
export class CoreReading {
  /** Why there is nothing to show. */
  readonly failure = signal<CoreReadingFailure | undefined>(undefined);
  /** Why the next rows of a list did not come. `core-load-more` tells it in their place. */
  readonly endFailure = signal<CoreReadingFailure | undefined>(undefined);
  /** Whether there is something to show, if only why there is nothing. An answer that was dropped is neither. */
  readonly isAnswered = computed(() => this.hasContent() || this.failure() !== undefined);

  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly page = inject(CorePage, { optional: true });
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly screens = inject(CoreScreens);
  /** A part of a screen that is made later belongs to the same tap, and finds what the others have read. */
  private opened = this.screens.opened;
  private readonly hasContent = signal(false);
  /** Tries that nobody hears of. Several may run at once. */
  private quiet = 0;
  private readonly network = new NetworkReturn();
  private isBehind = false;
  private isReadingOn = false;
  /** Reads anew what the screen shows, and leaves alone what the user has begun to change. */
  private renewal?: () => unknown;

  /**
   * @param again reads the content; never fails
   * @param begins whether that would begin something that counts, such as an attempt against the clock: it takes a tap then
   */
  constructor(
    readonly again: () => Promise<unknown>,
    private readonly begins: () => boolean = () => false,
  ) {
    this.destroyRef.onDestroy(this.screens.followReturns(() => this.returned()));
  }

  /**
   * Reads what the screen shows, as the site has it since the screen was opened. Where that takes long it shows what is
   * known, and `renew` runs once newer answers that differ are here, or the site answers at all. In a form that leaves alone
   * what the user has begun to change. Where nothing could be shown, all is read again. Not for what decides by the answers.
   */
  knownFirst<Result>(read: () => Promise<Result>, renew: () => unknown = this.again): Promise<Result> {
    this.renewal = renew;
    const readNew = () => this.screens.readSince(this.opened, read);
    return this.quiet
      ? readNew()
      : this.screens.read(
          readNew,
          () => this.renew(renew),
          () => this.goOn(renew),
        );
  }

  /** The user is back on the screen, or wants it anew: from now on it reads as if it had just been opened. */
  openAgain(): void {
    this.opened = Date.now();
  }

  /** Reads the next rows of a list. */
  async readOn(load: () => Promise<void>): Promise<void> {
    this.isReadingOn = true;
    try {
      await load();
    } finally {
      this.isReadingOn = false;
    }
  }

  /** Reads what has to be new. The user hears when that takes long. */
  async newOnly<Result>(read: () => Promise<Result>): Promise<Result> {
    const end = this.screens.wait();
    try {
      return await this.screens.readSince(this.opened, read);
    } finally {
      end();
    }
  }

  /**
   * For what waits on the device, which is sent before the screen reads. On a slow network the screen goes on before that
   * has ended, and `renew` runs once something has left.
   */
  async afterSending(sending: Promise<boolean>, renew: () => unknown = this.again): Promise<boolean> {
    if (!(await takesLong(sending))) {
      return sending;
    }
    sending.then(
      (hasLeft) => void (hasLeft && this.renew(renew)),
      () => undefined,
    );
    return false;
  }

  /** For tries of which the user knows nothing: no dialog tells that they failed. */
  async againQuietly(read: () => unknown = this.again): Promise<void> {
    if (!this.begins()) {
      await this.runQuietly(read);
    }
  }

  /** For what has changed, as the app has heard: it goes on, quietly, until the site has answered. */
  async catchUp(read: () => unknown = this.again): Promise<void> {
    const { standIns } = this.screens;
    await this.againQuietly(read);
    // Another screen may have had to do with the old answer: better once too often.
    if (standIns !== this.screens.standIns) {
      this.goOn(read);
    }
  }

  /**
   * Catches up when the app was out of sight for long, such as overnight. For a screen on which nobody writes, or whose form
   * keeps what its user has begun.
   */
  followAbsences(read: () => unknown = this.again): void {
    let left = Infinity;
    const look = () => {
      if (!document.hidden && Date.now() - left >= LONG_ABSENCE && this.isAnswered()) {
        void this.catchUp(read);
      }
      left = document.hidden ? Date.now() : Infinity;
    };
    document.addEventListener('visibilitychange', look);
    this.destroyRef.onDestroy(() => document.removeEventListener('visibilitychange', look));
  }

  /**
   * Catches up each time the user comes back to the page, such as from another tab: nobody tells the app what teachers add or
   * grade meanwhile. To be called where the component of the screen is made.
   */
  followVisits(): void {
    whenPageShows(() => {
      if (this.isAnswered()) {
        this.openAgain();
        void this.catchUp();
      }
    });
  }

  succeeded(): void {
    this.hasContent.set(true);
    this.failure.set(undefined);
    this.endFailure.set(undefined);
  }

  /**
   * A screen without content says itself what is wrong, and so does the end of a list. Only over other content a dialog
   * does. Who has left hears nothing.
   *
   * @param defaultError key of the text for an error without one
   */
  failed(
    error: unknown,
    defaultError: string,
    tell: () => unknown = () => this.domUtils.showErrorModalDefault(error, defaultError, true),
  ): void {
    if (!this.hasContent()) {
      this.failure.set({ error, defaultError });
    } else if (this.isReadingOn) {
      this.endFailure.set({ error, defaultError });
    } else if (!this.quiet && !this.destroyRef.destroyed) {
      tell();
    }
  }

  /** Who has left needs nothing new. When it fails, the screen stays as it is. */
  private async renew(read: () => unknown): Promise<void> {
    if (!this.destroyRef.destroyed) {
      await (this.failure() ? this.againQuietly() : this.runQuietly(read)).catch(() => undefined);
    }
  }

  /** From a page of the site. What is out of sight follows once its user comes to it. */
  private returned(): void {
    if (this.renewal && this.hasContent()) {
      this.openAgain();
      if (this.page?.visible() === false) {
        this.goOn(this.renewal);
      } else {
        void this.catchUp(this.renewal);
      }
    }
  }

  private goOn(read: () => unknown): void {
    // What has nothing to show goes on by itself: see `core-load-failure`.
    if (!this.isBehind && !this.failure() && !this.destroyRef.destroyed) {
      this.isBehind = true;
      void this.waitForNetwork()
        .then(() => this.waitForUser())
        .then(() => {
          this.isBehind = false;
          return this.catchUp(read);
        })
        .catch(() => undefined);
    }
  }

  /** Never ends once the user has left. Without any network the same stored answers would come again. */
  private async waitForNetwork(): Promise<void> {
    const gone = new AbortController();
    const forget = this.destroyRef.onDestroy(() => gone.abort());
    do {
      await this.network.wait(gone.signal);
    } while (!navigator.onLine);
    forget();
  }

  /** What nobody sees can wait: many screens may lie below the one that shows. */
  private async waitForUser(): Promise<void> {
    const visible = this.page?.visible;
    if (visible?.() === false) {
      await new Promise<void>((resolve) => {
        const look = effect(
          () => {
            if (visible()) {
              look.destroy();
              resolve();
            }
          },
          { injector: this.injector },
        );
      });
    }
  }

  private async runQuietly(read: () => unknown): Promise<void> {
    this.quiet++;
    try {
      await read();
    } finally {
      this.quiet--;
    }
  }
}
