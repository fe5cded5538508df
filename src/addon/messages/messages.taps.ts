import { inject } from '@angular/core';
import { AddonPushNotificationsDelegate } from '@addon/pushnotifications/pushnotifications-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonMessagesProvider } from './messages.service';

/** A tapped notification of a message opens the messages of the account that got it. */
export function registerMessagesTaps(): void {
  const domUtils = inject(CoreDomUtilsProvider);
  const linksHelper = inject(CoreContentLinksHelperProvider);
  const messages = inject(AddonMessagesProvider);
  const sites = inject(CoreSitesProvider);
  const utils = inject(CoreUtilsProvider);

  const open = async ({ site }: { site?: string }) => {
    const isEnabled = site && (await messages.isPluginEnabled(site));
    if (isEnabled && !(await sites.getSite(site)).isFeatureDisabled('CoreMainMenuDelegate_AddonMessages')) {
      await messages.invalidateDiscussionsCache(site).catch(() => undefined);
      await linksHelper.goInSite(undefined, 'AddonMessagesIndexPage', undefined, site);
    }
  };
  inject(CoreLocalNotificationsProvider).registerClick(AddonMessagesProvider.PUSH_SIMULATION_COMPONENT, open);
  inject(AddonPushNotificationsDelegate)
    .on('click')
    .subscribe((data) => {
      if (utils.isFalseOrZero(data.notif)) {
        open(data).catch((error) => domUtils.showErrorModalDefault(error, 'core.linknotopened', true));
      }
    });
}
