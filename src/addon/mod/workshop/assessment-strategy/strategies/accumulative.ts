/*
 * Draws one menu for each criterion while the user fills the form in, and only the chosen label
 * otherwise. The menus come from `field.grades`, which the handler must have filled before. A
 * choice goes through `answer` of the base class, which stores it for saving and clears the
 * message of that criterion.
 */
import { Component } from '@angular/core';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { NONE } from './accumulative.handler';
import { AddonModWorkshopCriterionComponent } from './criterion';
import { AddonModWorkshopStrategyFormBase } from './form-base';

/**
 * The value of a select is a text, so `+choice.value` makes it a number; without that, the strict
 * comparison with `grade.value` would never mark the option as selected. Picking the prompt stores
 * -1, which the handler reports as missing on saving. Fields, answers and errors are matched by
 * place alone, so there must be one answer for each field.
 */
@Component({
  selector: 'addon-mod-workshop-assessment-strategy-accumulative',
  imports: [AddonModWorkshopCriterionComponent, CoreInputErrorsComponent, CoreMarkRequiredDirective, CoreTranslatePipe],
  template: `
    @for (field of fields(); track $index) {
      @let label = 'addon.mod_workshop_assessment_accumulative.dimensiongradefor' | translate: { $a: field.dimtitle };
      @let chosen = answers()[$index].grade;
      @let error = errors()['grade_' + $index];
      <addon-mod-workshop-criterion [form]="this" [index]="$index">
        @if (edit()) {
          <div>
            <label class="core-field">
              <span core-mark-required="true">{{ label }}</span>
              <select
                #choice
                [name]="'grade_' + $index"
                [attr.aria-invalid]="!!error"
                (change)="answer($index, { grade: +choice.value })"
              >
                @for (grade of field.grades; track grade.value) {
                  <option [value]="grade.value" [selected]="grade.value === chosen">{{ grade.label }}</option>
                }
              </select>
            </label>
            <core-input-errors [errorText]="error" />
          </div>
        } @else if (chosen !== NONE) {
          <div class="core-field">
            <span>{{ label }}</span>
            @for (grade of field.grades; track grade.value) {
              @if (grade.value === chosen) {
                <p>{{ grade.label }}</p>
              }
            }
          </div>
        }
      </addon-mod-workshop-criterion>
    }
  `,
})
export class AddonModWorkshopAssessmentStrategyAccumulativeComponent extends AddonModWorkshopStrategyFormBase {
  /**
   * Templates see only members of their class, so the constant is repeated here.
   */
  protected readonly NONE = NONE;
}
