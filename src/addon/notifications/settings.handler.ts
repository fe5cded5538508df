import { inject } from '@angular/core';
import { CoreSettingsDelegate } from '@core/settings/settings-delegate.service';
import { AddonNotificationsProvider } from './notifications.service';

/** The notification preferences in the list of settings. */
export function registerNotificationsSettings(): void {
  const notifications = inject(AddonNotificationsProvider);
  inject(CoreSettingsDelegate).registerHandler({
    name: 'AddonNotifications',
    priority: 500,
    isEnabled: () => notifications.isNotificationPreferencesEnabled(),
    getDisplayData: () => ({
      icon: 'notifications',
      title: 'addon.notifications.notificationpreferences',
      page: 'AddonNotificationsSettingsPage',
      class: 'addon-notifications-settings-handler',
    }),
  });
}
