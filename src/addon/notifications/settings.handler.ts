import { inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreSettingsDelegate } from '@core/settings/settings-delegate.service';
import { AddonNotificationsProvider } from './notifications.service';

/** The notification preferences in the list of settings. */
export function registerNotificationsSettings(): void {
  const localNotifications = inject(CoreLocalNotificationsProvider);
  const notifications = inject(AddonNotificationsProvider);
  inject(CoreSettingsDelegate).registerHandler({
    name: 'AddonNotifications',
    priority: 500,
    isEnabled: () => notifications.isNotificationPreferencesEnabled() || localNotifications.isAvailable(),
    getDisplayData: () => ({
      icon: 'notifications',
      title: 'addon.notifications.notificationpreferences',
      page: 'AddonNotificationsSettingsPage',
      class: 'addon-notifications-settings-handler',
    }),
  });
}
