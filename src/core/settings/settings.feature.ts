import type { CoreFeature } from '@core/feature';

export const settingsFeature = {
  pages: {
    CoreSettingsListPage: () => import('./list/list.page').then((m) => m.CoreSettingsListPage),
    CoreSettingsGeneralPage: () => import('./general/general.page').then((m) => m.CoreSettingsGeneralPage),
    CoreSettingsSpaceUsagePage: () =>
      import('./space-usage/space-usage.page').then((m) => m.CoreSettingsSpaceUsagePage),
    CoreSettingsSynchronizationPage: () =>
      import('./synchronization/synchronization.page').then((m) => m.CoreSettingsSynchronizationPage),
    CoreSettingsAboutPage: () => import('./about/about.page').then((m) => m.CoreSettingsAboutPage),
  },
} satisfies CoreFeature;
