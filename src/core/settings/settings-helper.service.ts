import { Injectable, inject, signal, untracked } from '@angular/core';
import type { NotificationComponent, NotificationPreferences } from '@contract/notifications';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreError } from '@core/services/error';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCronDelegate } from '@core/sync/cron-delegate.service';
import { CoreUnsentWork } from '@core/sync/unsent-work.service';

type Notification = NotificationComponent['notifications'][number];

export interface CoreProcessorNotification extends Notification {
  /** The very record of `processors` that belongs to the processor asked for. */
  currentProcessor: Notification['processors'][number];
}

export interface CoreProcessorComponent extends NotificationComponent {
  notifications: CoreProcessorNotification[];
}

/**
 * Synchronises a site when the user asks for it, and sorts notification preferences by processor: the ways in which a site
 * sends notifications.
 */
@Injectable({ providedIn: 'root' })
export class CoreSettingsHelperProvider {
  private readonly app = inject(CoreAppProvider);
  private readonly cron = inject(CoreCronDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly unsentWork = inject(CoreUnsentWork);
  private readonly running = signal<ReadonlyMap<string, Promise<void>>>(new Map());

  /**
   * Any stored site, whatever the network costs. Fails with the reason for the user. A second call meanwhile gets the same
   * result.
   */
  synchronizeSite(siteId: string): Promise<void> {
    const running = untracked(() => this.getSiteSyncPromise(siteId));
    if (running) {
      return running;
    }
    const sync = this.synchronize(siteId).finally(() =>
      this.running.update((others) => new Map([...others].filter(([id]) => id !== siteId))),
    );
    this.running.update((others) => new Map(others).set(siteId, sync));
    return sync;
  }

  /** The synchronisation that the user has started and that still runs. Templates that ask follow it. */
  getSiteSyncPromise(siteId: string): Promise<void> | undefined {
    return this.running().get(siteId);
  }

  /** The processor of that name, else the first one; nothing only for an empty list. */
  getProcessor(
    processors: NotificationPreferences['processors'] | undefined,
    name: string,
  ): NotificationPreferences['processors'][number] | undefined {
    return processors?.find((processor) => processor.name === name) ?? processors?.[0];
  }

  /** Only the components and notifications that the processor serves. */
  getProcessorComponents(
    processorName: string,
    components: readonly NotificationComponent[],
  ): CoreProcessorComponent[] {
    return components
      .map((component) => ({
        ...component,
        notifications: component.notifications.flatMap((notification) => {
          const currentProcessor = notification.processors.find(({ name }) => name === processorName);
          return currentProcessor ? Object.assign(notification, { currentProcessor }) : [];
        }),
      }))
      .filter(({ notifications }) => notifications.length);
  }

  private async synchronize(siteId: string): Promise<void> {
    if (!this.app.isOnline()) {
      throw this.createError('core.settings.cannotsyncoffline');
    }
    if ((await this.sites.getSite(siteId)).isLoggedOut() || !(await this.isSignedIn(siteId))) {
      throw this.createError('core.settings.cannotsyncloggedout');
    }
    try {
      await settleAll([this.unsentWork.send(siteId, true), this.cron.syncSite(siteId)]);
    } catch (error) {
      // Only the current account is asked to accept it.
      const isUntold = error instanceof CoreError && error.kind === 'policy' && !this.sites.isCurrentSite(siteId);
      throw isUntold ? this.createError('core.login.policyagree') : error;
    }
  }

  /** The site may have ended the session. With nothing to send nobody would hear of it. */
  private async isSignedIn(siteId: string): Promise<boolean> {
    try {
      await this.sites.updateSiteInfo(siteId);
      return true;
    } catch (error) {
      // The current account is asked for its password.
      if (error instanceof CoreError && error.kind === 'session' && !this.sites.isCurrentSite(siteId)) {
        return false;
      }
      throw error;
    }
  }

  private createError(key: string): CoreError {
    return new CoreError('local', this.lang.instant(key));
  }
}
