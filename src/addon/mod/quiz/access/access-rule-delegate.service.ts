import { Injectable } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDelegateBase, type CoreDelegateHandler } from '@core/sites/delegate-base';

/** A condition of a quiz that the app can meet. */
export interface AddonModQuizAccessRuleHandler extends CoreDelegateHandler {
  /** As the site calls it. */
  readonly ruleName: string;
  /** The part of the form before an attempt, if the rule has one. */
  getFormComponent?(): CoreComponentLoader;
}

@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessRuleDelegate extends CoreDelegateBase<AddonModQuizAccessRuleHandler> {
  constructor() {
    super('AddonModQuizAccessRuleDelegate');
  }

  /** Those of the rules that the app cannot meet. */
  listRulesWithoutHandler(rules: readonly string[]): string[] {
    return rules.filter((rule) => !this.findHandler(rule));
  }

  getRuleFormComponent(rule: string): CoreComponentLoader | undefined {
    return this.findHandler(rule)?.getFormComponent?.();
  }

  private findHandler(rule: string): AddonModQuizAccessRuleHandler | undefined {
    return [...this.enabledHandlers().values()].find(({ ruleName }) => ruleName === rule);
  }
}
