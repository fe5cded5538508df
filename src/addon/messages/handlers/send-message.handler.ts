/*
 * Offers a button on a user's profile that leads to the conversation with that user. Whether the
 * site has messages and whether this user can be written to are asked separately, the first as a
 * promise, the second at once.
 */
import { inject, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonMessagesProvider } from '../messages.service';

/** Opens the conversation with the user of the profile. */
export class AddonMessagesSendMessageUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonMessages:sendMessage';
  readonly priority = 1000;
  readonly type = 'communication';

  private readonly messages = inject(AddonMessagesProvider);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): Promise<boolean> {
    return this.messages.isPluginEnabled();
  }

  isEnabledForUser({ id }: CoreUserProfile): boolean {
    // Nobody gets the button on their own profile.
    return id !== this.sites.getCurrentSiteUserId();
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('send'),
      title: signal('addon.messages.sendmessage'),
      class: signal('addon-messages-send-message-handler'),
      // The id comes from the profile handed to the action, so one handler serves any user.
      action: (_event, nav, { id: userId }) => nav.push('AddonMessagesDiscussionPage', { userId, showKeyboard: true }),
    };
  }
}
