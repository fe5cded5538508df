import { DestroyRef, Injectable, inject } from '@angular/core';
import type { NotificationComponent } from '@contract/notifications';
import type { CoreReading } from '@core/services/reading';
import { CoreTurns } from '@core/services/turns';
import { CoreSitesProvider } from '@core/sites/sites.service';

export type CorePreferenceProcessors = NotificationComponent['notifications'][number]['processors'];

/** Milliseconds after the last change until the preferences are read again. */
const DELAY = 5000;

/** By the site. A page that was left may still be sending when the next one opens. */
@Injectable({ providedIn: 'root' })
class PreferenceTurns extends CoreTurns {}

/**
 * Sends what the user switches on one page of preferences, one after the other. It is made with that page:
 *
 *     protected readonly changes = new CorePreferenceChanges(
 *       (siteId) => this.provider.invalidateMessagePreferences(siteId),
 *       (siteId) => this.provider.getMessagePreferences(siteId),
 *       () => this.preferences.reading.againQuietly(),
 *     );
 */
export class CorePreferenceChanges {
  /** Whether the user has switched anything, so that the open page knows better than an answer that comes late. */
  haveBegun = false;

  private readonly destroyRef = inject(DestroyRef);
  private readonly sites = inject(CoreSitesProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly turns = inject(PreferenceTurns);
  private updateTimeout?: ReturnType<typeof setTimeout>;
  /** What the site had before the first of several changes, with what these have made of it. */
  private components?: readonly NotificationComponent[];
  private hasFailed = false;

  /**
   * @param renew runs some time after the last change, and once more when the page is left before that. After a failure
   *   nobody knows what the site has, so the page has to show it.
   */
  constructor(
    private readonly invalidate: (siteId: string) => Promise<unknown>,
    private readonly read: (siteId: string) => Promise<{ components: readonly NotificationComponent[] }>,
    private readonly renew: (siteId: string, hasFailed: boolean) => Promise<unknown>,
  ) {
    this.destroyRef.onDestroy(() => this.end());
  }

  /** Before the page reads: what was switched on another one shows here, also when it arrives late. */
  async waitForEarlier(reading: CoreReading): Promise<void> {
    const isSending = this.turns.isTaken(this.siteId);
    const arrival = isSending ? this.turns.take(async () => true, this.siteId) : Promise.resolve(false);
    await reading.afterSending(arrival, () => this.updatePreferences(true));
  }

  /** `change` begins once all earlier ones have ended. Fails as it does. */
  async send(change: (siteId: string) => Promise<void>): Promise<void> {
    this.haveBegun = true;
    try {
      await this.turns.take(() => change(this.siteId), this.siteId);
    } catch (error) {
      this.hasFailed = true;
      this.components = undefined;
      throw error;
    } finally {
      // The site may have it although nobody heard so, and the app may be closed before the preferences are read again.
      await this.invalidate(this.siteId).catch(() => undefined);
      this.updatePreferencesAfterDelay();
    }
  }

  /** For a change: how the user hears of something now. Other devices may have changed it since the page was opened. */
  async readProcessors(preferencekey: string): Promise<CorePreferenceProcessors> {
    if (!this.components) {
      await this.invalidate(this.siteId).catch(() => undefined);
      const site = await this.sites.getSite(this.siteId);
      // The old ones would take back what was switched elsewhere.
      this.components = (await site.requireNewAnswers(() => this.read(this.siteId))).components;
    }
    const notifications = this.components.flatMap((component) => component.notifications);
    return notifications.find((notification) => notification.preferencekey === preferencekey)?.processors ?? [];
  }

  private end(): void {
    if (this.updateTimeout !== undefined) {
      clearTimeout(this.updateTimeout);
      void this.updatePreferences();
    }
  }

  private updatePreferencesAfterDelay(): void {
    clearTimeout(this.updateTimeout);
    this.updateTimeout = setTimeout(() => void this.updatePreferences(), this.destroyRef.destroyed ? 0 : DELAY);
  }

  /** In turn, so that no older answer takes the place of what the user switches meanwhile. */
  private async updatePreferences(isOld = false): Promise<void> {
    this.updateTimeout = undefined;
    await this.turns.take(async () => {
      const hasFailed = this.hasFailed || isOld;
      this.hasFailed = false;
      this.components = undefined;
      await this.invalidate(this.siteId).catch(() => undefined);
      await this.renew(this.siteId, hasFailed).catch(() => undefined);
    }, this.siteId);
  }
}
