/*
 * Ties the competency screens and handlers to the rest of the app. Pages and the handlers of two
 * delegates sit behind dynamic imports, so their code is fetched when first asked for. The main
 * menu handler is imported directly and is there as soon as register runs.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { AddonCompetencyMainMenuHandler } from './mainmenu.handler';

export const competencyFeature = {
  pages: {
    AddonCompetencyCompetenciesPage: () =>
      import('./competencies/competencies.page').then((m) => m.AddonCompetencyCompetenciesPage),
    AddonCompetencyCompetencyPage: () =>
      import('./competency/competency.page').then((m) => m.AddonCompetencyCompetencyPage),
    AddonCompetencyCompetencySummaryPage: () =>
      import('./competency-summary/competency-summary.page').then((m) => m.AddonCompetencyCompetencySummaryPage),
    AddonCompetencyCourseCompetenciesPage: () =>
      import('./course/course.page').then((m) => m.AddonCompetencyCourseCompetenciesPage),
    AddonCompetencyPlanListPage: () => import('./plan-list/plan-list.page').then((m) => m.AddonCompetencyPlanListPage),
    AddonCompetencyPlanPage: () => import('./plan/plan.page').then((m) => m.AddonCompetencyPlanPage),
  },
  // Uses inject, so it has to be called within an injection context.
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonCompetencyMainMenuHandler()),
  handlers: {
    // Resolves to the registering function without calling it; the caller has to run it, again
    // within an injection context.
    CoreCourseOptionsDelegate: () => import('./competency.handlers').then((m) => m.registerCompetencyCourseOptions),
    CoreUserDelegate: () => import('./competency.handlers').then((m) => m.registerCompetencyProfileHandlers),
  },
} satisfies CoreFeature;
