/*
 * Reads and checks answers that consist of a comment alone. The comment is itself what is asked,
 * so an empty one stops the saving.
 */
import type { WorkshopFormValue } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { AddonModWorkshopAnswer } from '../strategy.records';
import { AddonModWorkshopStrategyHandlerBase } from './handler-base';

/** Each criterion gets a comment, and nothing else. */
export class AddonModWorkshopAssessmentStrategyComments extends AddonModWorkshopStrategyHandlerBase {
  readonly name = 'AddonModWorkshopAssessmentStrategyComments';
  readonly strategyName = 'comments';
  protected readonly asked = 'peercomment';
  protected readonly missing = 'addon.mod_workshop_assessment_comments.mustcomment';

  getComponent(): CoreComponentLoader {
    return () => import('./comments').then((m) => m.AddonModWorkshopAssessmentStrategyCommentsComponent);
  }

  protected override readAnswer({ peercomment = '' }: WorkshopFormValue): AddonModWorkshopAnswer {
    // An empty text, not undefined: the criterion draws its text area only when a comment is
    // defined.
    return { peercomment };
  }

  protected override writeAnswer({ peercomment }: AddonModWorkshopAnswer): string | undefined {
    // Blanks alone count as missing, but a real comment is sent untrimmed.
    return peercomment?.trim() ? peercomment : undefined;
  }

  protected override describeAnswer(): string {
    // The base class adds the comment itself; returning it here would show it twice.
    return '';
  }
}
