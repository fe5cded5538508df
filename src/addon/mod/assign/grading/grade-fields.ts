import { Component, computed, inject, input } from '@angular/core';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { AssignRecord } from '../assign.records';
import { AddonModAssignGradeForm } from './grade-form';

/** The grade itself, with the outcomes. */
@Component({
  selector: 'addon-mod-assign-grade-fields',
  imports: [CoreInputErrorsComponent, CoreTranslatePipe],
  template: `
    @if (info().scale.length) {
      <label class="core-field">
        <span>{{ 'addon.mod_assign.grade' | translate }}</span>
        <select #choice name="grade" (change)="form.change({ grade: choice.value })">
          <option value="" [selected]="!form.values().grade">{{ 'addon.mod_assign.nograde' | translate }}</option>
          @for (option of info().scale; track option.value) {
            <option [value]="option.value" [selected]="'' + option.value === form.values().grade">
              {{ option.label }}
            </option>
          }
        </select>
      </label>
    } @else {
      <div>
        <label class="core-field">
          <span>{{ 'addon.mod_assign.gradeoutof' | translate: { $a: form.highest() } }}</span>
          <input
            #points
            type="text"
            name="grade"
            inputmode="decimal"
            autocomplete="off"
            [value]="form.values().grade"
            [attr.aria-invalid]="!!form.error()"
            (input)="form.change({ grade: points.value })"
          />
        </label>
        <core-input-errors [errorText]="form.error()" />
      </div>
    }
    @for (outcome of info().outcomes; track $index) {
      @if (outcome.itemNumber; as itemNumber) {
        <label class="core-field">
          <span>{{ outcome.name }}</span>
          <select #choice [name]="'outcome_' + itemNumber" (change)="choose(itemNumber, choice.value)">
            <option value="0" [selected]="!form.values().outcomes[itemNumber]">
              {{ 'core.grades.nooutcome' | translate }}
            </option>
            @for (option of outcome.options; track option.value) {
              <option [value]="option.value" [selected]="option.value === form.values().outcomes[itemNumber]">
                {{ option.label }}
              </option>
            }
          </select>
        </label>
      }
    }
  `,
  styles: ':host { margin-bottom: var(--space-8) }',
  host: { class: 'core-form' },
})
export class AddonModAssignGradeFieldsComponent {
  readonly assign = input.required<AssignRecord>();

  protected readonly form = inject(AddonModAssignGradeForm);
  protected readonly info = computed(() => this.assign().gradeInfo);

  protected choose(itemNumber: number, value: string): void {
    this.form.change({ outcomes: { ...this.form.values().outcomes, [itemNumber]: Number(value) } });
  }
}
