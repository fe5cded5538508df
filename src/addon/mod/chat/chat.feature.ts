/*
 * Registers the pages and handlers of chats, and pairs the table of unsent messages with the
 * service that sends them. The table is imported directly and is known at once, while pages,
 * handlers and the service load on demand.
 */
import type { CoreFeature } from '@core/feature';
import { CHAT_TABLE } from './chat.table';

export const chatFeature = {
  pages: {
    AddonModChatIndexPage: () => import('./index/index.page').then((m) => m.AddonModChatIndexPage),
    AddonModChatChatPage: () => import('./chat/chat.page').then((m) => m.AddonModChatChatPage),
    AddonModChatUsersPage: () => import('./users/users.page').then((m) => m.AddonModChatUsersPage),
  },
  unsentWork: [{ table: CHAT_TABLE, sync: () => import('./chat-sync.service').then((m) => m.AddonModChatSync) }],
  handlers: {
    row_chat: () => import('./chat-module.handler').then((m) => m.AddonModChatModuleHandler),
    mod_chat: () => import('./chat.handlers').then((m) => m.registerChatHandlers),
  },
} satisfies CoreFeature;
