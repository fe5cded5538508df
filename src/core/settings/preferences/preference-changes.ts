import { DestroyRef, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** Milliseconds after the last change until the preferences are read again. */
const DELAY = 5000;

/**
 * Sends what the user switches on one page of preferences, one after the other. It is made with that page:
 *
 *     protected readonly changes = new CorePreferenceChanges(
 *       (siteId) => this.provider.invalidateMessagePreferences(siteId),
 *       (siteId) => this.provider.getMessagePreferences(siteId),
 *     );
 */
export class CorePreferenceChanges {
  /** Whether the user has switched anything, so that the open page knows better than an answer that comes late. */
  haveBegun = false;

  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private last: Promise<unknown> = Promise.resolve();
  private updateTimeout?: ReturnType<typeof setTimeout>;
  private isDestroyed = false;

  /** @param read runs some time after the last change, and once more when the page is left before that */
  constructor(
    private readonly invalidate: (siteId: string) => Promise<unknown>,
    private readonly read: (siteId: string) => Promise<unknown>,
  ) {
    inject(DestroyRef).onDestroy(() => this.end());
  }

  /** `change` begins once all earlier ones have ended. Fails as it does. */
  async send(change: (siteId: string) => Promise<void>): Promise<void> {
    this.haveBegun = true;
    const run = () => change(this.siteId);
    const sent = this.last.then(run, run);
    this.last = sent;
    try {
      await sent;
    } finally {
      // The site may have it although nobody heard so, and the app may be closed before the preferences are read again.
      await this.invalidate(this.siteId).catch(() => undefined);
      this.updatePreferencesAfterDelay();
    }
  }

  private end(): void {
    this.isDestroyed = true;
    if (this.updateTimeout !== undefined) {
      clearTimeout(this.updateTimeout);
      void this.updatePreferences();
    }
  }

  private updatePreferencesAfterDelay(): void {
    clearTimeout(this.updateTimeout);
    this.updateTimeout = setTimeout(() => void this.updatePreferences(), this.isDestroyed ? 0 : DELAY);
  }

  private async updatePreferences(): Promise<void> {
    this.updateTimeout = undefined;
    await this.invalidate(this.siteId).catch(() => undefined);
    await this.read(this.siteId).catch(() => undefined);
  }
}
