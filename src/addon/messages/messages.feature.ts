import type { CoreFeature } from '@core/feature';
import { MESSAGES_TABLE } from './messages.table';

export const messagesFeature: CoreFeature = {
  unsentWork: [
    {
      table: MESSAGES_TABLE,
      legacyName: 'qva_messages_offline_messages',
      sync: () => import('./messages-sync.service').then((m) => m.AddonMessagesSync),
    },
  ],
};
