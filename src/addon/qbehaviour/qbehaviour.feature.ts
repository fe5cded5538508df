import type { CoreFeature } from '@core/feature';

export const qbehaviourFeature: CoreFeature = {
  handlers: {
    CoreQuestionBehaviourDelegate: () => import('./qbehaviour.handlers').then((m) => m.registerQuestionBehaviours),
  },
};
