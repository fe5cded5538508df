import { inject } from '@angular/core';
import { AddonPushNotificationsDelegate } from '@addon/pushnotifications/pushnotifications-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonNotificationsProvider } from './notifications.service';

/** A tapped notification of a site opens the list of the account from which it comes. */
export function registerNotificationsTaps(): void {
  const domUtils = inject(CoreDomUtilsProvider);
  const linksHelper = inject(CoreContentLinksHelperProvider);
  const notifications = inject(AddonNotificationsProvider);
  const sites = inject(CoreSitesProvider);
  const utils = inject(CoreUtilsProvider);

  const open = async ({ site }: { site?: string }) => {
    if (site && !(await sites.getSite(site)).isFeatureDisabled('CoreMainMenuDelegate_AddonNotifications')) {
      await notifications.invalidateNotificationsList(site).catch(() => undefined);
      await linksHelper.goInSite(undefined, 'AddonNotificationsListPage', undefined, site);
    }
  };
  inject(CoreLocalNotificationsProvider).registerClick(AddonNotificationsProvider.PUSH_SIMULATION_COMPONENT, open);
  inject(AddonPushNotificationsDelegate)
    .on('click')
    .subscribe((data) => {
      if (utils.isTrueOrOne(data.notif)) {
        open(data).catch((error) => domUtils.showErrorModalDefault(error, 'core.linknotopened', true));
      }
    });
}
