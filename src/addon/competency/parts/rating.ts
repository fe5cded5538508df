/*
 * Shows the grade's name as a badge, or a dash when the rating or its name is missing. No rating
 * counts as not proficient and gets the danger class.
 */
import { Component, input } from '@angular/core';
import type { AddonCompetencyUserCompetency } from '../competency.records';

/** How well a user does it. */
@Component({
  selector: 'addon-competency-rating',
  template: `{{ rating()?.gradename || '–' }}`,
  host: { class: 'core-badge', '[class.success]': 'rating()?.proficiency', '[class.danger]': '!rating()?.proficiency' },
})
export class AddonCompetencyRatingComponent {
  readonly rating = input.required<AddonCompetencyUserCompetency | undefined>();
}
