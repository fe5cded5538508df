/*
 * Describes to the app what assignments contribute: pages, tables of unsent work and handlers.
 * Apart from the table names, the code behind each entry sits in a function with a dynamic import,
 * so it is loaded when that function is called. Each unsent-work entry pairs a table with the sync
 * for its rows, and its legacy fields map the older column `assignmentid` to `assignid`.
 */
import type { CoreFeature } from '@core/feature';
import { SUBMISSIONS_GRADES_TABLE, SUBMISSIONS_TABLE } from './assign.tables';

/**
 * `satisfies` checks the shape but keeps the exact keys in the type, which an annotation with
 * `CoreFeature` would widen.
 */
export const assignFeature = {
  pages: {
    AddonModAssignIndexPage: () => import('./index/index.page').then((m) => m.AddonModAssignIndexPage),
    AddonModAssignEditPage: () => import('./edit/edit.page').then((m) => m.AddonModAssignEditPage),
    AddonModAssignSubmissionListPage: () =>
      import('./submission-list/submission-list.page').then((m) => m.AddonModAssignSubmissionListPage),
    AddonModAssignSubmissionReviewPage: () =>
      import('./review/submission-review.page').then((m) => m.AddonModAssignSubmissionReviewPage),
    AddonModAssignEditFeedbackModalPage: () =>
      import('./edit-feedback/edit-feedback-modal.page').then((m) => m.AddonModAssignEditFeedbackModalPage),
  },
  unsentWork: [
    {
      table: SUBMISSIONS_TABLE,
      legacyName: 'qva_mod_assign_submissions',
      legacyColumns: { assignmentid: 'assignid' },
      sync: () => import('./submission/submission-sync.service').then((m) => m.AddonModAssignSubmissionSync),
    },
    {
      table: SUBMISSIONS_GRADES_TABLE,
      legacyName: 'qva_mod_assign_submissions_grading',
      legacyColumns: { assignmentid: 'assignid' },
      sync: () => import('./grading/grade-sync.service').then((m) => m.AddonModAssignGradeSync),
    },
  ],
  handlers: {
    row_assign: () => import('./assign-module.handler').then((m) => m.AddonModAssignModuleHandler),
    // Resolves to a function that registers handlers, whereas `row_assign` above resolves to the
    // handler class itself.
    mod_assign: () => import('./assign.handlers').then((m) => m.registerAssignHandlers),
    AddonModAssignSubmissionDelegate: () =>
      import('./submission-plugins/register').then((m) => m.registerSubmissionPlugins),
    AddonModAssignFeedbackDelegate: () => import('./feedback-plugins/register').then((m) => m.registerFeedbackPlugins),
    // The `plugin_` entries load the handlers from `site-plugins`, apart from the app's own
    // plugins registered above.
    plugin_AddonModAssignSubmissionDelegate: () =>
      import('./site-plugins/submission.handler').then((m) => m.registerAssignSubmissionHandler),
    plugin_AddonModAssignFeedbackDelegate: () =>
      import('./site-plugins/feedback.handler').then((m) => m.registerAssignFeedbackHandler),
  },
} satisfies CoreFeature;
