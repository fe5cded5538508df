import { Injectable, type OnDestroy, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonNotificationsProvider } from '../notifications.service';

/** Milliseconds after the last change until the preferences are read again. */
const DELAY = 5000;

/** Sends what the user switches on one page of preferences, one after the other. */
@Injectable()
export class AddonNotificationsPreferenceChanges implements OnDestroy {
  private readonly provider = inject(AddonNotificationsProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private last: Promise<unknown> = Promise.resolve();
  private updateTimeout?: ReturnType<typeof setTimeout>;
  private isDestroyed = false;

  /** `change` begins once all earlier ones have ended. Fails as it does. */
  async send(change: (siteId: string) => Promise<void>): Promise<void> {
    const run = () => change(this.siteId);
    const sent = this.last.then(run, run);
    this.last = sent;
    await sent;
    // The app may be closed or loaded anew before the preferences are read again.
    await this.provider.invalidateNotificationPreferences(this.siteId).catch(() => undefined);
    this.updatePreferencesAfterDelay();
  }

  ngOnDestroy(): void {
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

  /** For the next time that the page opens. The open one shows what the user has switched. */
  private async updatePreferences(): Promise<void> {
    this.updateTimeout = undefined;
    await this.provider.invalidateNotificationPreferences(this.siteId).catch(() => undefined);
    await this.provider.getNotificationPreferences(this.siteId).catch(() => undefined);
  }
}
