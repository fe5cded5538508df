import type { CoreFeature } from '@core/feature';
import { ATTEMPTS_TABLE, CALLS_TABLE, PREFLIGHT_TABLE, REFUSED_TABLE } from './quiz.table';

export const quizFeature = {
  pages: {
    AddonModQuizIndexPage: () => import('./index/index.page').then((m) => m.AddonModQuizIndexPage),
    AddonModQuizAttemptPage: () => import('./attempt/attempt.page').then((m) => m.AddonModQuizAttemptPage),
    AddonModQuizReviewPage: () => import('./review/review.page').then((m) => m.AddonModQuizReviewPage),
    AddonModQuizPlayerPage: () => import('./player/player.page').then((m) => m.AddonModQuizPlayerPage),
    AddonModQuizNavigationModalPage: () =>
      import('./navigation-modal/navigation-modal.page').then((m) => m.AddonModQuizNavigationModalPage),
    AddonModQuizPreflightModal: () =>
      import('./preflight-modal/preflight-modal.page').then((m) => m.AddonModQuizPreflightModal),
  },
  siteTables: [CALLS_TABLE, PREFLIGHT_TABLE],
  unsentWork: [
    {
      table: ATTEMPTS_TABLE,
      legacyName: 'mod_quiz_attempts',
      sync: () => import('./quiz-sync.service').then((m) => m.AddonModQuizSyncProvider),
    },
    {
      table: REFUSED_TABLE,
      sync: () => import('./quiz-refused-sync.service').then((m) => m.AddonModQuizRefusedSync),
    },
  ],
  handlers: {
    row_quiz: () => import('./quiz-module.handler').then((m) => m.AddonModQuizModuleHandler),
    mod_quiz: () => import('./quiz.handlers').then((m) => m.registerQuizHandlers),
    AddonModQuizAccessRuleDelegate: () => import('./access/access-rules.handlers').then((m) => m.registerAccessRules),
    plugin_AddonModQuizAccessRuleDelegate: () =>
      import('./access/register-site-rule').then((m) => m.registerQuizAccessRuleHandler),
  },
} satisfies CoreFeature;
