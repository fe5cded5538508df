import type { CoreFeature } from '@core/navigation/feature';
// Every start shows it, so it comes with the app.
import { CoreLoginInitPage } from './init/init.page';

export const loginFeature: CoreFeature = {
  pages: {
    CoreLoginInitPage: async () => CoreLoginInitPage,
    CoreLoginSitePage: () => import('./site/site.page').then((m) => m.CoreLoginSitePage),
    CoreLoginSiteHelpPage: () => import('./site-help/site-help.page').then((m) => m.CoreLoginSiteHelpPage),
    CoreLoginSiteErrorPage: () => import('./site-error/site-error.page').then((m) => m.CoreLoginSiteErrorPage),
    CoreLoginSitePolicyPage: () => import('./site-policy/site-policy.page').then((m) => m.CoreLoginSitePolicyPage),
    CoreLoginCredentialsPage: () => import('./credentials/credentials.page').then((m) => m.CoreLoginCredentialsPage),
    CoreLoginSitesPage: () => import('./sites/sites.page').then((m) => m.CoreLoginSitesPage),
    CoreLoginReconnectPage: () => import('./reconnect/reconnect.page').then((m) => m.CoreLoginReconnectPage),
  },
};
