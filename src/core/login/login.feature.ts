import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { TabOwner } from '@platform/tab-owner';
import { VisitStore } from '@platform/visit-store';
// The first pages come with the app itself.
import { CoreLoginInitPage } from './init/init.page';
import { CoreLoginSitePage } from './site/site.page';

export const loginFeature = {
  pages: {
    CoreLoginInitPage: async () => CoreLoginInitPage,
    CoreLoginSitePage: async () => CoreLoginSitePage,
    CoreLoginSiteHelpPage: () => import('./site-help/site-help.page').then((m) => m.CoreLoginSiteHelpPage),
    CoreLoginSiteErrorPage: () => import('./site-error/site-error.page').then((m) => m.CoreLoginSiteErrorPage),
    CoreLoginSitePolicyPage: () => import('./site-policy/site-policy.page').then((m) => m.CoreLoginSitePolicyPage),
    CoreLoginCredentialsPage: () => import('./credentials/credentials.page').then((m) => m.CoreLoginCredentialsPage),
    CoreLoginEmailSignupPage: () => import('./email-signup/email-signup.page').then((m) => m.CoreLoginEmailSignupPage),
    CoreLoginForgottenPasswordPage: () =>
      import('./forgotten-password/forgotten-password.page').then((m) => m.CoreLoginForgottenPasswordPage),
    SMSConfirmPage: () => import('./check-sms-code/check-sms-code.page').then((m) => m.SMSConfirmPage),
    SignupConfirmPage: () => import('./confirm-account/confirm-account.page').then((m) => m.SignupConfirmPage),
    CoreLoginSitesPage: () => import('./sites/sites.page').then((m) => m.CoreLoginSitesPage),
    CoreLoginReconnectPage: () => import('./reconnect/reconnect.page').then((m) => m.CoreLoginReconnectPage),
  },
  register() {
    const visit = inject(VisitStore);
    inject(CoreEventsProvider).on(CoreEventsProvider.LOGIN, () => visit.clear());
    // Nobody hears here who signs in there.
    inject(TabOwner).onTaken(() => visit.clear());
  },
} satisfies CoreFeature;
