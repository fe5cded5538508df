/*
 * Ties the question delegate to a lazily imported function that registers question types.
 */
import type { CoreFeature } from '@core/feature';

export const qtypeFeature = {
  handlers: { CoreQuestionDelegate: () => import('./qtype.handlers').then((m) => m.registerQuestionTypes) },
} satisfies CoreFeature;
