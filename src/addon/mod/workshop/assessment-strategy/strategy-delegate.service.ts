import { Injectable } from '@angular/core';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { AddonWorkshopAssessmentStrategyHandler } from './strategy.records';

/** The ways to assess in workshops. */
@Injectable({ providedIn: 'root' })
export class AddonWorkshopAssessmentStrategyDelegate extends CoreDelegateBase<AddonWorkshopAssessmentStrategyHandler> {
  constructor() {
    super('AddonWorkshopAssessmentStrategyDelegate');
  }

  /** Nothing when the strategy is not supported. Ask it once `whenLoaded` has resolved. */
  getStrategyHandler(strategyName: string): AddonWorkshopAssessmentStrategyHandler | undefined {
    return [...this.enabledHandlers().values()].find((handler) => handler.strategyName === strategyName);
  }
}
