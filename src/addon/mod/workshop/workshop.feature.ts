import type { CoreFeature } from '@core/feature';
import { ASSESSMENTS_TABLE, EVALUATIONS_TABLE, SUBMISSIONS_TABLE } from './workshop.table';

export const workshopFeature = {
  pages: {
    AddonModWorkshopIndexPage: () => import('./index/index.page').then((m) => m.AddonModWorkshopIndexPage),
    AddonModWorkshopPhaseSelectorPage: () =>
      import('./phase-selector/phase-selector.page').then((m) => m.AddonModWorkshopPhaseSelectorPage),
    AddonModWorkshopSubmissionPage: () =>
      import('./submission/submission.page').then((m) => m.AddonModWorkshopSubmissionPage),
    AddonModWorkshopEditSubmissionPage: () =>
      import('./edit/edit-submission.page').then((m) => m.AddonModWorkshopEditSubmissionPage),
    AddonModWorkshopAssessmentPage: () =>
      import('./assessment/assessment.page').then((m) => m.AddonModWorkshopAssessmentPage),
  },
  unsentWork: [
    {
      table: SUBMISSIONS_TABLE,
      sync: () => import('./submission-sync.service').then((m) => m.AddonModWorkshopSubmissionSync),
    },
    {
      table: ASSESSMENTS_TABLE,
      sync: () => import('./assessment-sync.service').then((m) => m.AddonModWorkshopAssessmentSync),
    },
    {
      table: EVALUATIONS_TABLE,
      sync: () => import('./evaluation/evaluation-sync.service').then((m) => m.AddonModWorkshopEvaluationSync),
    },
  ],
  handlers: {
    row_workshop: () => import('./workshop-module.handler').then((m) => m.AddonModWorkshop),
    mod_workshop: () => import('./workshop.handlers').then((m) => m.registerWorkshopHandlers),
    AddonWorkshopAssessmentStrategyDelegate: () =>
      import('./assessment-strategy/strategies/register').then((m) => m.registerStrategies),
    plugin_AddonWorkshopAssessmentStrategyDelegate: () =>
      import('./assessment-strategy/site-strategy.handler').then((m) => m.registerWorkshopAssessmentStrategyHandler),
  },
} satisfies CoreFeature;
