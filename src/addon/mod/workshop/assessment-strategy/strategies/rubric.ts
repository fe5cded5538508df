/*
 * Shows the levels of each criterion as radio buttons. These have no legend, so the criterion's
 * heading carries the required mark.
 */
import { Component, computed } from '@angular/core';
import { AddonModWorkshopChoicesComponent } from './choices';
import { AddonModWorkshopCriterionComponent } from './criterion';
import { AddonModWorkshopStrategyFormBase } from './form-base';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-rubric',
  imports: [AddonModWorkshopChoicesComponent, AddonModWorkshopCriterionComponent],
  template: `
    @for (options of levels(); track $index) {
      <addon-mod-workshop-criterion required [form]="this" [index]="$index">
        <addon-mod-workshop-choices name="chosenlevelid" [form]="this" [index]="$index" [options]="options" />
      </addon-mod-workshop-criterion>
    }
  `,
})
export class AddonModWorkshopAssessmentStrategyRubricComponent extends AddonModWorkshopStrategyFormBase {
  /**
   * The inner `fields` are the levels of one criterion. A criterion without levels gives an empty
   * list, which keeps the places aligned with the answers.
   */
  protected readonly levels = computed(() =>
    this.fields().map(({ fields = [] }) =>
      fields.map(({ levelid, definition }) => ({ value: levelid, text: definition })),
    ),
  );
}
