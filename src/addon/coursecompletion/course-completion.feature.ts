/*
 * Declares the report page and the two handler registrations of course completion, each behind a
 * dynamic import, so their code loads when the function is called.
 */
import type { CoreFeature } from '@core/feature';

export const courseCompletionFeature = {
  pages: {
    AddonCourseCompletionReportPage: () =>
      import('./report/report.page').then((m) => m.AddonCourseCompletionReportPage),
  },
  handlers: {
    CoreCourseOptionsDelegate: () =>
      import('./course-completion.handlers').then((m) => m.registerCompletionCourseOptions),
    CoreUserDelegate: () => import('./course-completion.handlers').then((m) => m.registerCompletionProfileHandlers),
  },
} satisfies CoreFeature;
