import { inject } from '@angular/core';
import type { Markup, PlainText } from '@contract/common';
import type { WorkshopAssessmentData, WorkshopFormValue } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type {
  AddonModWorkshopAnswer,
  AddonModWorkshopAssessmentFormRecord,
  AddonModWorkshopDimensionRecord,
  AddonWorkshopAssessmentStrategyHandler,
} from '../strategy.records';

/** A strategy that asks one thing of each criterion, and may take a comment on it. */
export abstract class AddonModWorkshopStrategyHandlerBase implements AddonWorkshopAssessmentStrategyHandler {
  abstract readonly name: string;
  abstract readonly strategyName: string;
  /** The field of an answer that holds what is asked. */
  protected abstract readonly asked: string;
  /** Translation key of what the user reads while that is missing. */
  protected abstract readonly missing: string;

  protected readonly lang = inject(CoreLangProvider);
  protected readonly textUtils = inject(CoreTextUtilsProvider);

  abstract getComponent(): CoreComponentLoader;

  isEnabled(): boolean {
    return true;
  }

  getOriginalValues(form: AddonModWorkshopAssessmentFormRecord, workshopId: number): Promise<AddonModWorkshopAnswer[]>;
  async getOriginalValues({ fields, current }: AddonModWorkshopAssessmentFormRecord) {
    const title = `addon.mod_workshop_assessment_${this.strategyName}.dimensionnumber`;
    fields.forEach((field) => (field.dimtitle = this.lang.instant(title, { $a: field.number })));
    return fields.map((field, index) => this.readAnswer(current[index] ?? {}, field));
  }

  /** Numbers may have become texts. */
  hasDataChanged(
    originalValues: readonly AddonModWorkshopAnswer[],
    currentValues: readonly AddonModWorkshopAnswer[],
  ): boolean {
    return originalValues.some((original, index) =>
      Object.keys(original).some((name) => String(original[name]) !== String(currentValues[index][name])),
    );
  }

  async prepareAssessmentData(
    currentValues: readonly AddonModWorkshopAnswer[],
    form: AddonModWorkshopAssessmentFormRecord,
  ): Promise<WorkshopAssessmentData> {
    const data: WorkshopAssessmentData = {};
    const errors: Record<string, string> = {};
    form.fields.forEach((_, index) => {
      const { peercomment } = currentValues[index];
      const answer = this.writeAnswer(currentValues[index]);
      if (answer === undefined) {
        errors[`${this.asked}_${index}`] = this.lang.instant(this.missing);
        return;
      }
      Object.assign(data, nameAnswer({ ...(peercomment && { peercomment }), [this.asked]: answer }, index, form));
    });
    if (Object.keys(errors).length) {
      throw errors;
    }
    return data;
  }

  describeAnswers(
    currentValues: readonly AddonModWorkshopAnswer[],
    { fields }: AddonModWorkshopAssessmentFormRecord,
  ): Markup {
    const describe = (field: AddonModWorkshopDimensionRecord, index: number) => {
      const said = [this.describeAnswer(currentValues[index], field), currentValues[index].peercomment];
      const lines = said.flatMap((text) => (text ? this.textUtils.escapeLines(text) : []));
      const title = `<strong>${this.textUtils.escapeHTML(field.dimtitle!)}</strong>`;
      return lines.length ? `<p>${[title, ...lines].join('<br>')}</p>` : '';
    };
    return fields.map(describe).join('');
  }

  /** An answer of the site, as the form holds it. */
  protected abstract readAnswer(
    stored: WorkshopFormValue,
    field: AddonModWorkshopDimensionRecord,
  ): AddonModWorkshopAnswer;

  /** What is asked, as the site takes it. Nothing while it is missing. */
  protected abstract writeAnswer(answer: AddonModWorkshopAnswer): number | string | undefined;

  /** What is asked, as people read it. Comments are added. */
  protected abstract describeAnswer(answer: AddonModWorkshopAnswer, field: AddonModWorkshopDimensionRecord): PlainText;
}

/** What is said to a criterion, by the names of the form, with its place there. */
export function nameAnswer(
  said: WorkshopAssessmentData,
  index: number,
  { fields, current }: AddonModWorkshopAssessmentFormRecord,
): WorkshopAssessmentData {
  const { dimensionid = 0, weight = 0 } = fields[index];
  const place = { gradeid: current[index]?.gradeid ?? 0, dimensionid, weight };
  const named = Object.entries({ ...said, ...place }).map(([name, value]) => [`${name}__idx_${index}`, value]);
  return Object.fromEntries(named) as WorkshopAssessmentData;
}
