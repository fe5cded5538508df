/*
 * Wraps the text placed inside it in a button that pushes the summary page. The competency's id is
 * all that goes along, neither a user nor a plan or course, and it is read on the click, so the
 * current input counts.
 */
import { Component, inject, input } from '@angular/core';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';

/** A competency in a text, which opens on its own, without anybody's rating. */
@Component({
  selector: 'addon-competency-summary-link',
  template: `<button type="button" (click)="openCompetencySummary()">
    <span><ng-content /></span>
  </button>`,
  styleUrl: './summary-link.scss',
})
export class AddonCompetencySummaryLinkComponent {
  readonly competencyId = input.required<number>();

  private readonly nav = inject(CoreNavController);

  protected readonly openCompetencySummary = action(() =>
    this.nav.push('AddonCompetencyCompetencySummaryPage', { competencyId: this.competencyId() }),
  );
}
