import { inject } from '@angular/core';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import { AddonModQuizAccessRuleDelegate } from './access-rule-delegate.service';

export const registerQuizAccessRuleHandler: CoreSitePluginRegister = (entry, registrar) =>
  registrar.registerComponentInitHandler(entry, inject(AddonModQuizAccessRuleDelegate), (name, { templates }) => ({
    name,
    ruleName: entry.plugin.component,
    isEnabled: () => true,
    // A rule without a template asks nothing.
    ...(templates.length && {
      getFormComponent: () => () => import('./site-rule').then((m) => m.CoreSitePluginsQuizAccessRuleComponent),
    }),
  }));
