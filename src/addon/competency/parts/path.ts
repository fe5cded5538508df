/*
 * Writes the name of the framework and then the ancestors in the order given, each after a slash.
 * A framework Science with the ancestors Biology and Cells reads Science / Biology / Cells;
 * without ancestors, Science stands alone.
 */
import { Component, input } from '@angular/core';
import type { AddonCompetencyPath } from '../competency.records';
import { AddonCompetencySummaryLinkComponent } from './summary-link';

/** Where a competency stands in its framework. Each of those above it opens. */
@Component({
  selector: 'addon-competency-path',
  imports: [AddonCompetencySummaryLinkComponent],
  template: `
    <span>{{ path().framework.name }}</span>
    @for (ancestor of path().ancestors; track ancestor.id) {
      <span>&nbsp;/&nbsp;</span>
      <addon-competency-summary-link [competencyId]="ancestor.id">{{ ancestor.name }}</addon-competency-summary-link>
    }
  `,
})
export class AddonCompetencyPathComponent {
  readonly path = input.required<AddonCompetencyPath>();
}
