/*
 * Declares the tables in which answers are kept, and imports the upgrade code only when it is
 * asked for.
 */
import type { CoreFeature } from '@core/feature';
import { QUESTIONS_TABLE, QUESTION_ANSWERS_TABLE } from './question.tables';

export const questionFeature = {
  siteTables: [QUESTIONS_TABLE, QUESTION_ANSWERS_TABLE],
  handlers: {
    CoreUpdateManagerProvider: () => import('./question.upgrade').then((m) => m.registerQuestionUpgrade),
  },
} satisfies CoreFeature;
