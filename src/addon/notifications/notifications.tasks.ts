import { inject } from '@angular/core';
import { AddonPushNotificationsDelegate } from '@addon/pushnotifications/pushnotifications-delegate.service';
import { CoreEmulatorHelperProvider } from '@core/emulator/emulator-helper.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { CoreCronDelegate } from '@core/sync/cron-delegate.service';
import { AddonNotificationsProvider } from './notifications.service';

const MINUTE = 60_000;

/** Keeps the number of unread notifications up to date, for every account on this device. */
export function registerNotificationsTasks(): void {
  const app = inject(CoreAppProvider);
  const emulator = inject(CoreEmulatorHelperProvider);
  const events = inject(CoreEventsProvider);
  const textUtils = inject(CoreTextUtilsProvider);
  const notifications = inject(AddonNotificationsProvider);
  const logger = inject(CoreLoggerProvider).getInstance('AddonNotificationsTasks');

  const quietly = (reading: Promise<unknown>) =>
    void reading.catch((error) => logger.debug('The unread notifications wait', error));
  const look = (siteId = '') => quietly(notifications.lookForNews(siteId));
  const showNew = (siteId: string) =>
    emulator.checkNewNotifications(
      AddonNotificationsProvider.PUSH_SIMULATION_COMPONENT,
      () => notifications.lookForNews(siteId),
      async ({ userfromfullname, mobiletext }) => ({
        title: userfromfullname,
        text: await textUtils.formatText(mobiletext, true, true),
      }),
      siteId,
    );
  events.on(CoreEventsProvider.LOGIN, ({ siteId }) => look(siteId));
  events.on(AddonNotificationsProvider.READ_CHANGED_EVENT, ({ siteId }) => look(siteId));
  inject(CoreCronDelegate).register({
    name: 'AddonNotificationsCronHandler',
    execute: (siteId) => (app.isDesktop() ? showNew(siteId!) : notifications.lookForNews(siteId!)),
    // A phone hears of news by itself.
    getInterval: () => (app.isDesktop() ? 1 : 10) * MINUTE,
    isSync: () => false,
    canManualSync: () => true,
  });

  const utils = inject(CoreUtilsProvider);
  // Open lists hear of a push by themselves.
  inject(AddonPushNotificationsDelegate)
    .on('receive')
    .subscribe(({ notif, site }) => utils.isTrueOrOne(notif) && quietly(notifications.updateUnreadCount(site)));

  void inject(CoreUnreadCounters).load();
  const currentSiteId = inject(CoreSitesProvider).getCurrentSiteId();
  if (currentSiteId) {
    look(currentSiteId);
  }
}
