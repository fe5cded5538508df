import { inject, signal } from '@angular/core';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '../user.records';

/** Writes to the user with the mail app of the device. */
export class CoreUserEmailHandler implements CoreUserProfileHandler {
  readonly name = 'CoreUser:sendEmail';
  readonly priority = 100;
  readonly type = 'communication';

  private readonly sites = inject(CoreSitesProvider);
  private readonly utils = inject(CoreUtilsProvider);

  isEnabled(): boolean {
    return true;
  }

  /** Sites name the address only to those who may see it. */
  isEnabledForUser({ id, email }: CoreUserProfile): boolean {
    return email !== '' && id !== this.sites.getCurrentSiteUserId();
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('mail'),
      title: signal('core.user.sendemail'),
      class: signal('core-user-email-handler'),
      action: (_event, _navCtrl, { email }) => this.utils.openInBrowser(`mailto:${encodeURIComponent(email)}`),
    };
  }
}
