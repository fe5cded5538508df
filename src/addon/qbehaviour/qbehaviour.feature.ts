/*
 * Ties the question behaviours to their delegate through a dynamic import that runs when the entry
 * is called.
 */
import type { CoreFeature } from '@core/feature';

export const qbehaviourFeature = {
  handlers: {
    CoreQuestionBehaviourDelegate: () => import('./qbehaviour.handlers').then((m) => m.registerQuestionBehaviours),
  },
} satisfies CoreFeature;
