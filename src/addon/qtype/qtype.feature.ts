import type { CoreFeature } from '@core/feature';

export const qtypeFeature: CoreFeature = {
  handlers: { CoreQuestionDelegate: () => import('./qtype.handlers').then((m) => m.registerQuestionTypes) },
};
