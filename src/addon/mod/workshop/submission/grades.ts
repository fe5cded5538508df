import { Component, computed, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { showGrade } from '../workshop-helper.service';

export interface AddonModWorkshopShownGrade {
  /** Translation key, for which `highest` is the value. */
  readonly name: string;
  readonly highest?: number;
  readonly grade?: number;
  /** A teacher's grade takes the place of the calculated one, which stays readable. */
  readonly state?: 'replaced' | 'replacing';
}

/** Grades, one a line. Those that are not given do not show. */
@Component({
  selector: 'addon-mod-workshop-grades',
  imports: [CoreTranslatePipe],
  template: `
    @if (given().length) {
      <dl class="core-group">
        @for (line of given(); track line.name) {
          <div
            class="core-row"
            [class.addon-has-overriden-grade]="line.state === 'replaced'"
            [class.addon-overriden-grade]="line.state === 'replacing'"
          >
            <dt class="core-row-text">{{ line.name | translate: { $a: line.highest } }}</dt>
            <dd>{{ line.grade }}</dd>
          </div>
        }
      </dl>
    }
  `,
  styles: `
    dd {
      margin: 0;
      font-weight: 600;
    }
    .addon-has-overriden-grade dd {
      color: var(--danger);
      text-decoration: line-through;
    }
    .addon-overriden-grade dd {
      color: var(--good);
    }
  `,
})
export class AddonModWorkshopGradesComponent {
  readonly grades = input.required<readonly AddonModWorkshopShownGrade[]>();

  protected readonly given = computed(() => this.grades().filter(({ grade }) => showGrade(grade)));
}
