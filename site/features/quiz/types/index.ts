/*
 * Brings the question types together: the union of their plans, and a table that leads from the
 * `type` of a plan to the object that draws and marks it. Callers use `findQuestionType` and need
 * not know the single types.
 */
import { type CalculatedPlan, calculated } from './calculated';
import { type DragIntoTextPlan, ddwtos } from './drag-into-text';
import { type DragMarkersPlan, ddmarker } from './drag-markers';
import { type DragOntoImagePlan, ddimageortext } from './drag-onto-image';
import { type EssayPlan, essay } from './essay';
import { type EstimatePlan, estimate } from './estimate';
import { type GapSelectPlan, gapselect } from './gapselect';
import { type MatchPlan, match } from './match';
import { type MultiAnswerPlan, multianswer } from './multianswer';
import { type MultichoicePlan, multichoice } from './multichoice';
import type { AnyQuestionPlan, QuestionType } from './question-type';
import { type ShortAnswerPlan, shortanswer } from './short-answer';

export interface DescriptionPlan extends AnyQuestionPlan {
  type: 'description';
}

/** A type that the school has built itself. */
export interface SketchPlan extends AnyQuestionPlan {
  type: 'sketch';
}

/**
 * The table below is keyed by this union, so a plan added here does not compile until it has an
 * entry there.
 */
export type QuestionPlan =
  | CalculatedPlan
  | DescriptionPlan
  | DragIntoTextPlan
  | DragMarkersPlan
  | DragOntoImagePlan
  | EssayPlan
  | EstimatePlan
  | GapSelectPlan
  | MatchPlan
  | MultiAnswerPlan
  | MultichoicePlan
  | ShortAnswerPlan
  | SketchPlan;

/** Every type of question of the site. */
const QUESTION_TYPES: { readonly [Type in QuestionPlan['type']]: QuestionType<Extract<QuestionPlan, { type: Type }>> } =
  {
    calculated,
    ddimageortext,
    ddmarker,
    ddwtos,
    description: { mark: () => ({ state: 'none' }) },
    essay,
    estimate,
    gapselect,
    match,
    multianswer,
    multichoice,
    shortanswer,
    sketch: { mark: () => ({ state: 'none' }) },
  };

export function findQuestionType({ type }: QuestionPlan): QuestionType<QuestionPlan> {
  // Looked up by a union, the entry is itself a union of types, whose methods would not accept a
  // plain `QuestionPlan`. The cast holds as long as the result is used with plans of the same
  // `type`; an essay plan must not go to `match`.
  return QUESTION_TYPES[type] as QuestionType<QuestionPlan>;
}
