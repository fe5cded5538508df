/*
 * Describes the feedback activity to the app: its pages, the table of its unsent work and its
 * handlers. Apart from that table, code is reached through functions with a dynamic `import`, so
 * it loads when one of them is called.
 */
import type { CoreFeature } from '@core/feature';
import { FEEDBACK_TABLE } from './feedback.table';

export const feedbackFeature = {
  pages: {
    // The keys are the names that link handlers and the page stack use, so a renamed key must
    // change there as well.
    AddonModFeedbackIndexPage: () => import('./index/index.page').then((m) => m.AddonModFeedbackIndexPage),
    AddonModFeedbackFormPage: () => import('./form/form.page').then((m) => m.AddonModFeedbackFormPage),
    AddonModFeedbackAttemptPage: () => import('./attempt/attempt.page').then((m) => m.AddonModFeedbackAttemptPage),
    AddonModFeedbackRespondentsPage: () =>
      import('./respondents/respondents.page').then((m) => m.AddonModFeedbackRespondentsPage),
    AddonModFeedbackNonRespondentsPage: () =>
      import('./nonrespondents/non-respondents.page').then((m) => m.AddonModFeedbackNonRespondentsPage),
  },
  unsentWork: [
    {
      table: FEEDBACK_TABLE,
      legacyName: 'qva_mod_feedback_responses',
      sync: () => import('./feedback-sync.service').then((m) => m.AddonModFeedbackSyncProvider),
    },
  ],
  handlers: {
    row_feedback: () => import('./feedback-module.handler').then((m) => m.AddonModFeedbackModuleHandler),
    mod_feedback: () => import('./feedback.handlers').then((m) => m.registerFeedbackHandlers),
  },
} satisfies CoreFeature;
