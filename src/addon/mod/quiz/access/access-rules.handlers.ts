import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { AddonModQuizAccessRuleDelegate } from './access-rule-delegate.service';

const RULES: Readonly<Record<string, CoreComponentLoader>> = {
  password: () => import('./password').then((m) => m.AddonModQuizAccessPasswordComponent),
  timelimit: () => import('./time-limit').then((m) => m.AddonModQuizAccessTimeLimitComponent),
  offlineattempts: () => import('./offline-attempts').then((m) => m.AddonModQuizAccessOfflineAttemptsComponent),
};

export function registerAccessRules(): void {
  const delegate = inject(AddonModQuizAccessRuleDelegate);
  for (const [ruleName, component] of Object.entries(RULES)) {
    delegate.registerHandler({
      name: `AddonModQuizAccess_${ruleName}`,
      ruleName,
      isEnabled: () => true,
      getFormComponent: () => component,
    });
  }
}
