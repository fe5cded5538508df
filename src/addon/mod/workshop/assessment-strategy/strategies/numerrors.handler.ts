/*
 * Translates between the site's 0 and 1 and the values the form holds, where 0 is taken by
 * "nothing chosen". Reading and writing must mirror each other, or an untouched answer would be
 * saved as a different one.
 */
import type { PlainText } from '@contract/common';
import type { WorkshopFormValue } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { AddonModWorkshopAnswer, AddonModWorkshopDimensionRecord } from '../strategy.records';
import { AddonModWorkshopStrategyHandlerBase } from './handler-base';

/** What the form holds for the two answers, which the site counts from 0, and for none. */
export const [GRADE0, GRADE1, NONE] = [-1, 1, 0];

/** Each criterion gets one of two answers, such as "No" and "Yes". */
export class AddonModWorkshopAssessmentStrategyNumErrors extends AddonModWorkshopStrategyHandlerBase {
  readonly name = 'AddonModWorkshopAssessmentStrategyNumErrors';
  readonly strategyName = 'numerrors';
  protected readonly asked = 'grade';
  protected readonly missing = 'addon.mod_workshop_assessment_numerrors.mustchooseone';

  getComponent(): CoreComponentLoader {
    return () => import('./numerrors').then((m) => m.AddonModWorkshopAssessmentStrategyNumErrorsComponent);
  }

  protected override readAnswer({ grade, peercomment = '' }: WorkshopFormValue): AddonModWorkshopAnswer {
    // A stored "0.00000" is a non-empty text that counts as 0, so it becomes GRADE0 (-1);
    // "1.00000" becomes GRADE1. No stored grade gives NONE.
    const chosen = Number(grade) ? GRADE1 : GRADE0;
    return { grade: grade ? chosen : NONE, peercomment };
  }

  protected override writeAnswer({ grade }: AddonModWorkshopAnswer): number | undefined {
    // GRADE1 gives 1 and GRADE0 gives 0. That 0 is a valid answer, as the base class treats only
    // undefined as missing.
    return grade === NONE ? undefined : Number(grade === GRADE1);
  }

  protected override describeAnswer(
    { grade }: AddonModWorkshopAnswer,
    { grade0 = '', grade1 = '' }: AddonModWorkshopDimensionRecord,
  ): PlainText {
    // The keys -1 and 1 become texts, and so does the number looked up. NONE finds nothing and
    // gives an empty description.
    return this.textUtils.cleanTags({ [GRADE0]: grade0, [GRADE1]: grade1 }[grade!] ?? '');
  }
}
