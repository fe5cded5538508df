/*
 * Declares what the messages add to the app: pages, the table of unsent messages and handlers.
 * Nearly all of it sits behind dynamic imports and loads when asked for. The main menu handler is
 * the exception and is imported along with this declaration.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { AddonMessagesMainMenuHandler } from './handlers/mainmenu.handler';
import { MESSAGES_TABLE } from './messages.table';

export const messagesFeature = {
  pages: {
    AddonMessagesDiscussionPage: () =>
      import('./discussion/discussion.page').then((m) => m.AddonMessagesDiscussionPage),
    AddonMessagesIndexPage: () => import('./index/index.page').then((m) => m.AddonMessagesIndexPage),
    AddonMessagesSettingsPage: () => import('./settings/settings.page').then((m) => m.AddonMessagesSettingsPage),
  },
  unsentWork: [
    {
      table: MESSAGES_TABLE,
      legacyName: 'qva_messages_offline_messages',
      sync: () => import('./messages-sync.service').then((m) => m.AddonMessagesSync),
    },
  ],
  // The handler injects services in its fields, so this has to run in an injection context.
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonMessagesMainMenuHandler()),
  handlers: {
    // Three of these entries load the same module and each picks another function from it, so the
    // module is evaluated just once.
    CoreContentLinksDelegate: () => import('./messages.handlers').then((m) => m.registerMessagesLinks),
    CoreCronDelegate: () => import('./messages.tasks').then((m) => m.registerMessagesTasks),
    CoreLocalNotificationsProvider: () => import('./messages.taps').then((m) => m.registerMessagesTaps),
    CoreSettingsDelegate: () => import('./messages.handlers').then((m) => m.registerMessagesSettings),
    CoreUpdateManagerProvider: () => import('./messages.upgrade').then((m) => m.registerMessagesUpgrade),
    CoreUserDelegate: () => import('./messages.handlers').then((m) => m.registerMessagesProfileHandlers),
  },
} satisfies CoreFeature;
