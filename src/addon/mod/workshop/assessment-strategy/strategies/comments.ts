/*
 * Lists the criteria with nothing between heading and comment. `commentRequired` only sets the
 * mark; the handler does the check when the answers are saved.
 */
import { Component } from '@angular/core';
import { AddonModWorkshopCriterionComponent } from './criterion';
import { AddonModWorkshopStrategyFormBase } from './form-base';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-comments',
  imports: [AddonModWorkshopCriterionComponent],
  template: `
    @for (field of fields(); track $index) {
      <addon-mod-workshop-criterion commentRequired [form]="this" [index]="$index" />
    }
  `,
})
export class AddonModWorkshopAssessmentStrategyCommentsComponent extends AddonModWorkshopStrategyFormBase {}
