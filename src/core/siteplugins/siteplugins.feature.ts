import { Injector, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadCode } from '@platform/load-code';

const HEAD_START = 1000;

export const sitePluginsFeature = {
  pages: {
    CoreSitePluginsPluginPage: () => import('./plugin.page').then((m) => m.CoreSitePluginsPluginPage),
    CoreSitePluginsModuleIndexPage: () =>
      import('./course/module-index.page').then((m) => m.CoreSitePluginsModuleIndexPage),
  },
  handlers: {
    CoreContentLinksDelegate: () => import('./course/module-link.handler').then((m) => m.registerSitePluginLinks),
    plugin_CoreMainMenuDelegate: () => import('./menu/main-menu').then((m) => m.registerMainMenuHandler),
    plugin_CoreSettingsDelegate: () => import('./menu/settings').then((m) => m.registerSettingsHandler),
    plugin_CoreUserDelegate: () => import('./user/user-profile').then((m) => m.registerUserProfileHandler),
    plugin_CoreCourseOptionsDelegate: () =>
      import('./course/course-option.handler').then((m) => m.registerCourseOptionHandler),
    plugin_CoreCourseFormatDelegate: () =>
      import('./course/course-format.handler').then((m) => m.registerCourseFormatHandler),
    plugin_CoreCourseModuleDelegate: () => import('./course/module.handler').then((m) => m.registerModuleHandler),
    plugin_CoreQuestionBehaviourDelegate: () =>
      import('./question/register-question').then((m) => m.registerQuestionBehaviourHandler),
    plugin_CoreQuestionDelegate: () => import('./question/register-question').then((m) => m.registerQuestionHandler),
    plugin_CoreUserProfileFieldDelegate: () =>
      import('./profile-field/register-profile-field').then((m) => m.registerUserProfileFieldHandler),
  },
  register() {
    const [injector, init, sites] = [inject(Injector), inject(CoreInitDelegate), inject(CoreSitesProvider)];
    const findLoader = async () => {
      if (!sites.getCurrentSite()?.wsAvailable('core_plugin_get_plugins')) {
        return undefined;
      }
      const { CoreSitePluginsLoader } = await loadCode(() => import('./siteplugins-loader.service'));
      return injector.get(CoreSitePluginsLoader);
    };
    inject(CoreSiteHandlers).comeFrom(async (delegate) => (await findLoader())?.ready(delegate));
    inject(CoreEventsProvider).on(CoreEventsProvider.LOGIN, async () => {
      // After a sign-in, too, what the page shows comes first.
      await Promise.all([init.afterFirstPage(), new Promise((resolve) => setTimeout(resolve, HEAD_START))]);
      (await findLoader())?.start();
    });
  },
} satisfies CoreFeature;
