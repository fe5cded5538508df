import type { Markup, PlainText } from '@contract/common';
import type { WorkshopAssessmentData, WorkshopAssessmentForm, WorkshopFormField } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreGradesMenuEntry } from '@core/grades/grades.records';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import type { AddonModWorkshopAssessmentRecord } from '../workshop.records';

/** A criterion, with what its handler adds. */
export interface AddonModWorkshopDimensionRecord extends WorkshopFormField {
  dimtitle?: PlainText;
  grades?: readonly CoreGradesMenuEntry[];
}

export interface AddonModWorkshopAssessmentFormRecord extends WorkshopAssessmentForm {
  fields: AddonModWorkshopDimensionRecord[];
}

/** What was said to one criterion. It can be written as JSON; further fields are the strategy's own affair. */
export interface AddonModWorkshopAnswer {
  grade?: number;
  peercomment?: PlainText;
  chosenlevelid?: number;
  /** Names the criterion: its place may be another one later. */
  dimensionid?: number;
  [name: string]: unknown;
}

/** The inputs of the component of a strategy. */
export interface AddonWorkshopAssessmentStrategyData {
  readonly workshopId: number;
  readonly assessment: AddonModWorkshopAssessmentRecord & { readonly form: AddonModWorkshopAssessmentFormRecord };
  /** Whether the user fills the form in. */
  readonly edit: boolean;
  /** One for each criterion. The component writes into these very records what the user says. */
  readonly selectedValues: AddonModWorkshopAnswer[];
  /** What is wrong, by the field and the place of its criterion, such as "grade_0". */
  readonly fieldErrors: Readonly<Record<string, string>>;
  readonly strategy: string;
}

/** Serves one way to assess. */
export interface AddonWorkshopAssessmentStrategyHandler extends CoreDelegateHandler {
  /** As workshops name it. */
  readonly strategyName: string;
  getComponent(): CoreComponentLoader;
  /** What the site has, one for each criterion. May add to the criteria what the component shows. */
  getOriginalValues(form: AddonModWorkshopAssessmentFormRecord, workshopId: number): Promise<AddonModWorkshopAnswer[]>;
  hasDataChanged(
    originalValues: readonly AddonModWorkshopAnswer[],
    currentValues: readonly AddonModWorkshopAnswer[],
  ): boolean;
  /** Fails with the `fieldErrors` of all criteria at once. */
  prepareAssessmentData(
    currentValues: readonly AddonModWorkshopAnswer[],
    form: AddonModWorkshopAssessmentFormRecord,
  ): Promise<WorkshopAssessmentData>;
  /** The answers as people read them, beside those of another version. */
  describeAnswers?(
    currentValues: readonly AddonModWorkshopAnswer[],
    form: AddonModWorkshopAssessmentFormRecord,
  ): Markup;
}
