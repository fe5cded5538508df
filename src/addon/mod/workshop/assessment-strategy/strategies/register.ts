/*
 * Makes the app's four built-in strategies known to the delegate, which later finds them by their
 * `strategyName`.
 */
import { inject } from '@angular/core';
import { AddonWorkshopAssessmentStrategyDelegate } from '../strategy-delegate.service';
import { AddonModWorkshopAssessmentStrategyAccumulative } from './accumulative.handler';
import { AddonModWorkshopAssessmentStrategyComments } from './comments.handler';
import { AddonModWorkshopAssessmentStrategyNumErrors } from './numerrors.handler';
import { AddonModWorkshopAssessmentStrategyRubric } from './rubric.handler';

/**
 * Must run in an injection context: besides the call below, the handlers use `inject` in their
 * field initializers while they are being created.
 */
export function registerStrategies(): void {
  const delegate = inject(AddonWorkshopAssessmentStrategyDelegate);
  delegate.registerHandler(new AddonModWorkshopAssessmentStrategyAccumulative());
  delegate.registerHandler(new AddonModWorkshopAssessmentStrategyComments());
  delegate.registerHandler(new AddonModWorkshopAssessmentStrategyNumErrors());
  delegate.registerHandler(new AddonModWorkshopAssessmentStrategyRubric());
}
