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
import { AddonMessagesProvider } from './messages.service';

const { PUSH_SIMULATION_COMPONENT, READ_CHANGED_EVENT, READ_CRON_EVENT } = AddonMessagesProvider;
const MINUTE = 60_000;

/** Keeps the number of unread conversations up to date, for every account on this device. */
export function registerMessagesTasks(): void {
  const app = inject(CoreAppProvider);
  const counters = inject(CoreUnreadCounters);
  const emulator = inject(CoreEmulatorHelperProvider);
  const events = inject(CoreEventsProvider);
  const logger = inject(CoreLoggerProvider).getInstance('AddonMessagesTasks');
  const messages = inject(AddonMessagesProvider);
  const textUtils = inject(CoreTextUtilsProvider);
  const utils = inject(CoreUtilsProvider);

  const updateBadge = async (siteId: string) => {
    if (await messages.isPluginEnabled(siteId)) {
      await counters.update('AddonMessages', await messages.getUnreadConversationsCount(siteId), siteId);
    }
  };
  const updateQuietly = (siteId = '') =>
    updateBadge(siteId).catch((error) => logger.debug('The unread messages wait', error));
  const showNew = (siteId: string) =>
    emulator.checkNewNotifications(
      PUSH_SIMULATION_COMPONENT,
      () => messages.getUnreadReceivedMessages(siteId),
      async ({ userfromfullname, text }) => ({
        title: userfromfullname,
        text: await textUtils.formatText(text, true, true),
      }),
      siteId,
    );

  [CoreEventsProvider.LOGIN, READ_CHANGED_EVENT, READ_CRON_EVENT].forEach((name) =>
    events.on(name, ({ siteId }) => void updateQuietly(siteId)),
  );
  inject(AddonPushNotificationsDelegate)
    .on('receive')
    .subscribe(({ notif, site }) => utils.isFalseOrZero(notif) && events.trigger(READ_CRON_EVENT, {}, site));
  inject(CoreCronDelegate).register({
    name: 'AddonMessagesCronHandler',
    execute: async (siteId = '') => {
      events.trigger(READ_CRON_EVENT, {}, siteId);
      await (app.isDesktop() && (await messages.isPluginEnabled(siteId)) && showNew(siteId));
    },
    // A phone hears of messages by itself.
    getInterval: () => (app.isDesktop() ? 1 : 10) * MINUTE,
    isSync: () => false,
    canManualSync: () => true,
  });

  void counters.load();
  const currentSiteId = inject(CoreSitesProvider).getCurrentSiteId();
  if (currentSiteId) {
    void updateQuietly(currentSiteId);
  }
}
