/*
 * Reads, checks and describes answers that are the id of a chosen level. The id is the same in the
 * form and on the site, so only "nothing chosen" needs translating.
 */
import type { PlainText } from '@contract/common';
import type { WorkshopFormValue } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { AddonModWorkshopAnswer, AddonModWorkshopDimensionRecord } from '../strategy.records';
import { AddonModWorkshopStrategyHandlerBase } from './handler-base';

/** Each criterion has levels, of which one is chosen. */
export class AddonModWorkshopAssessmentStrategyRubric extends AddonModWorkshopStrategyHandlerBase {
  readonly name = 'AddonModWorkshopAssessmentStrategyRubric';
  readonly strategyName = 'rubric';
  protected readonly asked = 'chosenlevelid';
  protected readonly missing = 'addon.mod_workshop_assessment_rubric.mustchooseone';

  getComponent(): CoreComponentLoader {
    return () => import('./rubric').then((m) => m.AddonModWorkshopAssessmentStrategyRubricComponent);
  }

  /** No level has the id 0. */
  protected override readAnswer({ chosenlevelid = 0 }: WorkshopFormValue): AddonModWorkshopAnswer {
    // `peercomment` is left out on purpose of the form: while it is undefined, the criterion shows
    // no comment field.
    return { chosenlevelid };
  }

  protected override writeAnswer({ chosenlevelid }: AddonModWorkshopAnswer): number | undefined {
    // 0 turns into undefined, which the base class reports as a missing choice.
    return chosenlevelid || undefined;
  }

  protected override describeAnswer(
    { chosenlevelid }: AddonModWorkshopAnswer,
    { fields = [] }: AddonModWorkshopDimensionRecord,
  ): PlainText {
    // With no matching level the text is empty, and `describeAnswers` then skips the criterion,
    // title included, unless it has a comment.
    return this.textUtils.cleanTags(fields.find(({ levelid }) => levelid === chosenlevelid)?.definition ?? '');
  }
}
