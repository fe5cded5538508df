import type { SiteFile, ZeroOne } from './common';

/** A value of the form that answers the question. */
export interface QuestionValue {
  name: string;
  value: string;
}

export interface QuestionChoice {
  value: string;
  label: string;
}

export interface QuestionBehaviourButton extends QuestionValue {
  disabled: boolean;
}

export interface QuestionCertainty extends QuestionValue {
  id: string;
  text: string;
  disabled: boolean;
}

interface AnyQuestion {
  slot: number;
  preferredBehaviour: string;
  page: number;
  /** Missing: information, not a question. */
  number?: number;
  status: string;
  readableMark: string;
  text: string;
  readOnly: boolean;
  /** The site refuses answers with an old one. */
  seqCheck: QuestionValue;
  validationError?: string;
  behaviourButtons: QuestionBehaviourButton[];
  feedbackHtml?: string;
  commentHtml?: string;
  /** With the behaviour "deferredcbm". */
  behaviourCertaintyOptions?: QuestionCertainty[];
  behaviourCertaintySelected?: string;
  /** With the behaviour "informationitem". */
  behaviourSeenInput?: QuestionValue;
}

export interface MultichoiceOption extends QuestionValue {
  text: string;
  feedback?: string;
  checked: boolean;
  disabled: boolean;
  isCorrect?: ZeroOne;
}

export interface MultichoiceQuestion extends AnyQuestion {
  type: 'multichoice';
  prompt?: string;
  multi: boolean;
  options: MultichoiceOption[];
  optionsName: string;
  singleChoiceModel: string;
  display: string;
}

export interface QuestionInput extends QuestionValue {
  readOnly: boolean;
  correctClass: string;
}

export interface ShortAnswerQuestion extends AnyQuestion {
  type: 'shortanswer';
  input: QuestionInput;
}

export interface QuestionSelect {
  id: string;
  name: string;
  options: QuestionChoice[];
  selected: string;
  disabled: boolean;
  accessibilityLabel: string;
}

/** Its units, if any, are radio buttons (`options`) or a list (`select`). */
export interface CalculatedQuestion extends AnyQuestion {
  type: 'calculated';
  input: QuestionInput;
  options?: { text: string; value: string; disabled: boolean }[];
  optionsName?: string;
  unit?: string;
  optionsFirst?: boolean;
  select?: QuestionSelect;
  selectFirst?: boolean;
}

export interface MatchRow {
  id: string;
  text: string;
  name: string;
  options: QuestionChoice[];
  selected: string;
  accessibilityLabel: string;
  isCorrect?: ZeroOne;
}

export interface MatchQuestion extends AnyQuestion {
  type: 'match';
  rows: MatchRow[];
}

export interface EssayQuestion extends AnyQuestion {
  type: 'essay';
  textarea?: { name: string; text: string };
  formatInput?: QuestionValue;
  isPlainText: boolean;
  isMonospaced: boolean;
  hasDraftFiles: boolean;
  allowsAttachments: boolean;
  answer?: string;
  attachments: SiteFile[];
}

/** The text holds the inputs, with their names and values. */
export interface TextWithInputsQuestion extends AnyQuestion {
  type: 'gapselect' | 'multianswer';
}

/** The drop zones stand in the text. */
export interface DragIntoTextQuestion extends AnyQuestion {
  type: 'ddwtos';
  /** The drag items. */
  answers: string;
}

export interface DragOntoImageQuestion extends AnyQuestion {
  type: 'ddimageortext' | 'ddmarker';
  /** The picture, the drop zones and the drag items. */
  ddArea: string;
}

export interface DescriptionQuestion extends AnyQuestion {
  type: 'description';
  seenInput?: QuestionValue;
}

/** A site may also send types that the app does not know. */
export type Question =
  | MultichoiceQuestion
  | ShortAnswerQuestion
  | CalculatedQuestion
  | MatchQuestion
  | EssayQuestion
  | TextWithInputsQuestion
  | DragIntoTextQuestion
  | DragOntoImageQuestion
  | DescriptionQuestion;
