import type { CoreFeature } from '@core/feature';
import { SUBMISSIONS_TABLE } from './assign.table';

export const assignFeature: CoreFeature = {
  pages: {
    AddonModAssignIndexPage: () => import('./index/index.page').then((m) => m.AddonModAssignIndexPage),
    AddonModAssignEditPage: () => import('./edit/edit.page').then((m) => m.AddonModAssignEditPage),
  },
  unsentWork: [
    {
      table: SUBMISSIONS_TABLE,
      legacyName: 'qva_mod_assign_submissions',
      legacyColumns: { assignmentid: 'assignid' },
      sync: () => import('./assign-sync.service').then((m) => m.AddonModAssignSyncProvider),
    },
  ],
  handlers: {
    mod_assign: () => import('./assign.handlers').then((m) => m.registerAssignHandlers),
    AddonModAssignSubmissionDelegate: () =>
      import('./submission-plugins/register').then((m) => m.registerSubmissionPlugins),
    AddonModAssignFeedbackDelegate: () => import('./feedback-plugins/register').then((m) => m.registerFeedbackPlugins),
  },
};
