/*
 * Creates the handlers for links, profiles and settings and registers each group with its
 * delegate. The feature declaration imports this module on demand and picks one function per
 * delegate. All three functions call `inject`, directly and through the handlers' fields, so they
 * must run in an injection context and finish their injecting synchronously.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreSettingsDelegate } from '@core/settings/settings-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { AddonMessagesAddContactUserHandler } from './handlers/add-contact.handler';
import { AddonMessagesBlockContactUserHandler } from './handlers/block-contact.handler';
import { AddonMessagesDiscussionLinkHandler } from './handlers/discussion-link.handler';
import { AddonMessagesIndexLinkHandler } from './handlers/index-link.handler';
import { AddonMessagesSendMessageUserHandler } from './handlers/send-message.handler';
import { AddonMessagesProvider } from './messages.service';

export function registerMessagesLinks(): void {
  const links = inject(CoreContentLinksDelegate);
  // The order of the two does not decide between them, since their patterns exclude each other.
  links.registerHandler(new AddonMessagesIndexLinkHandler());
  links.registerHandler(new AddonMessagesDiscussionLinkHandler());
}

export function registerMessagesProfileHandlers(): void {
  const users = inject(CoreUserDelegate);
  users.registerHandler(new AddonMessagesSendMessageUserHandler());
  users.registerHandler(new AddonMessagesAddContactUserHandler());
  users.registerHandler(new AddonMessagesBlockContactUserHandler());
}

/** The message preferences in the list of settings. */
export function registerMessagesSettings(): void {
  // Fetched now and kept for the callback below, which may run later, when `inject` would throw.
  const messages = inject(AddonMessagesProvider);
  inject(CoreSettingsDelegate).registerHandler({
    name: 'AddonMessages',
    priority: 600,
    // Asked anew at each call, so the answer follows the current site and is false without one.
    isEnabled: () => messages.isMessagePreferencesEnabled(),
    getDisplayData: () => ({
      icon: 'chatbubbles',
      title: 'addon.messages.messagepreferences',
      page: 'AddonMessagesSettingsPage',
      class: 'addon-messages-settings-handler',
    }),
  });
}
