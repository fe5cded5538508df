import type { CoreFeature } from '@core/feature';

export const pushNotificationsFeature = {
  handlers: {
    CoreCronDelegate: () => import('./pushnotifications.tasks').then((m) => m.registerPushTasks),
    CoreFarewellProvider: () => import('./pushnotifications.tasks').then((m) => m.registerPushFarewell),
    CoreLocalNotificationsProvider: () => import('./pushnotifications.tasks').then((m) => m.registerPushTaps),
  },
} satisfies CoreFeature;
