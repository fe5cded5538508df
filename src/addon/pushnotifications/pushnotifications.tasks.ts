import { inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreFarewellProvider } from '@core/sites/farewell.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { AddonPushNotificationData } from './pushnotifications-delegate.service';
import { AddonPushNotificationsProvider } from './pushnotifications.service';

/** Phones and tablets hear what the sites of all their accounts send. */
export function registerPushTasks(): void {
  const events = inject(CoreEventsProvider);
  const pushes = inject(AddonPushNotificationsProvider);
  const sites = inject(CoreSitesProvider);

  events.on(CoreEventsProvider.SITE_DELETED, ({ siteId }) => pushes.stop(siteId!));
  if (!inject(CoreAppProvider).isMobile()) {
    return;
  }
  events.on(CoreEventsProvider.LOGIN, ({ siteId }) => void pushes.listen(siteId!));
  events.on(CoreEventsProvider.LOGOUT, async ({ siteId }) => {
    if ((await sites.getSite(siteId)).isLoggedOut()) {
      pushes.stop(siteId!);
    }
  });
  void sites.getSitesIds().then((ids) => ids.forEach((id) => void pushes.listen(id)));
}

/** The site sends nothing more to this device for an account that has left it. */
export function registerPushFarewell(): void {
  const pushes = inject(AddonPushNotificationsProvider);
  inject(CoreFarewellProvider).registerLastCall((site) => pushes.unregisterDeviceOnQuorvel(site));
}

/** A tapped push goes to the feature that it is for. */
export function registerPushTaps(): void {
  const pushes = inject(AddonPushNotificationsProvider);
  inject(CoreLocalNotificationsProvider).registerClick(AddonPushNotificationsProvider.COMPONENT, (data) =>
    pushes.notificationClicked(data as AddonPushNotificationData),
  );
}
