/*
 * Prepares, checks and describes answers where every criterion is graded from a menu. Loading
 * first builds the menus and writes them into the criteria, then lets the base class set titles
 * and read the stored answers. On saving, the base class calls back here to turn each choice into
 * a number or to learn that it is missing.
 */
import { inject } from '@angular/core';
import type { PlainText } from '@contract/common';
import type { WorkshopFormValue } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import type {
  AddonModWorkshopAnswer,
  AddonModWorkshopAssessmentFormRecord,
  AddonModWorkshopDimensionRecord,
} from '../strategy.records';
import { AddonModWorkshopStrategyHandlerBase } from './handler-base';

/** The choice that is no grade. */
export const NONE = -1;

/** Each criterion gets a grade. */
export class AddonModWorkshopAssessmentStrategyAccumulative extends AddonModWorkshopStrategyHandlerBase {
  readonly name = 'AddonModWorkshopAssessmentStrategyAccumulative';
  readonly strategyName = 'accumulative';
  /**
   * The base class builds error keys from this, such as "grade_0", and the form looks its messages
   * up under the same key.
   */
  protected readonly asked = 'grade';
  protected readonly missing = 'addon.mod_workshop_assessment_accumulative.mustchoosegrade';

  private readonly gradesHelper = inject(CoreGradesHelperProvider);

  getComponent(): CoreComponentLoader {
    return () => import('./accumulative').then((m) => m.AddonModWorkshopAssessmentStrategyAccumulativeComponent);
  }

  override async getOriginalValues(
    form: AddonModWorkshopAssessmentFormRecord,
    workshopId: number,
  ): Promise<AddonModWorkshopAnswer[]> {
    const label = this.lang.instant('core.choosedots');
    await Promise.all(
      form.fields.map(async (field, index) => {
        const { grade = 0 } = field;
        // Only a negative grade refers to a scale, found at the criterion's own place in
        // `dimensionsinfo`; 0 and above pass none.
        const scale = grade < 0 ? form.dimensionsinfo[index]?.scale : undefined;
        field.grades = await this.gradesHelper.makeGradesMenu(grade, workshopId, label, NONE, scale);
      }),
    );
    return super.getOriginalValues(form, workshopId);
  }

  protected override readAnswer(
    { grade, peercomment = '' }: WorkshopFormValue,
    { number }: AddonModWorkshopDimensionRecord,
  ): AddonModWorkshopAnswer {
    // A stored "0" is a non-empty text and so gives 0, a real grade. Only an absent or empty grade
    // becomes NONE.
    return { grade: grade ? Number.parseInt(grade, 10) : NONE, peercomment, number };
  }

  protected override writeAnswer({ grade }: AddonModWorkshopAnswer): number | undefined {
    // Going through text accepts numbers and numeric texts alike. NONE and anything unreadable
    // (NaN) fail the comparison below and count as missing, while 0 passes.
    const chosen = Number.parseInt(String(grade), 10);
    return chosen >= 0 ? chosen : undefined;
  }

  protected override describeAnswer(
    { grade }: AddonModWorkshopAnswer,
    { grades = [] }: AddonModWorkshopDimensionRecord,
  ): PlainText {
    // NONE has a menu entry too, whose label is only a prompt, so it is kept out of the
    // description.
    return grades.find(({ value }) => value !== NONE && value === grade)?.label ?? '';
  }
}
