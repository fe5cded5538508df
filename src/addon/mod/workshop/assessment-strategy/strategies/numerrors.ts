/*
 * Offers the two answers of each criterion as radio buttons, with an optional comment below. The
 * name "grade" ties the buttons to the field that the handler reads and reports errors under.
 */
import { Component, computed } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModWorkshopChoicesComponent } from './choices';
import { AddonModWorkshopCriterionComponent } from './criterion';
import { AddonModWorkshopStrategyFormBase } from './form-base';
import { GRADE0, GRADE1 } from './numerrors.handler';

@Component({
  selector: 'addon-mod-workshop-assessment-strategy-numerrors',
  imports: [AddonModWorkshopChoicesComponent, AddonModWorkshopCriterionComponent, CoreTranslatePipe],
  template: `
    @for (options of choices(); track $index) {
      <addon-mod-workshop-criterion [form]="this" [index]="$index">
        <addon-mod-workshop-choices
          name="grade"
          [form]="this"
          [index]="$index"
          [options]="options"
          [legend]="'addon.mod_workshop.yourassessmentfor' | translate: { $a: fields()[$index].dimtitle }"
        />
      </addon-mod-workshop-criterion>
    }
  `,
})
export class AddonModWorkshopAssessmentStrategyNumErrorsComponent extends AddonModWorkshopStrategyFormBase {
  /**
   * The values are the form's own, not the site's 0 and 1; the handler converts them on saving.
   * The order here is the order on the page, and the places match those of `fields`.
   */
  protected readonly choices = computed(() =>
    this.fields().map(({ grade0 = '', grade1 = '' }) => [
      { value: GRADE0, text: grade0 },
      { value: GRADE1, text: grade1 },
    ]),
  );
}
