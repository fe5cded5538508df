import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, input } from '@angular/core';
import { CoreChartDirective } from './chart';
import { chartColour } from './colour';
import type { CoreChartType } from './drawn-chart';

/**
 * A chart with a row for each of its colours beside it. The template says what stands in a row:
 *
 *     <core-chart-counts type="pie" [data]="counts()" [labels]="names()">
 *       <ng-template let-index>{{ names()[index] }}: {{ counts()[index] }}</ng-template>
 *     </core-chart-counts>
 */
@Component({
  selector: 'core-chart-counts',
  imports: [CoreChartDirective, NgTemplateOutlet],
  template: `
    @if (hasCounts()) {
      <canvas core-chart height="160" [type]="type()" [showKey]="false" [data]="data()" [labels]="labels()"></canvas>
    }
    <ul class="core-group">
      @for (count of data(); track $index) {
        <li>
          <span class="colour" [style.background]="colourOf($index)"></span>
          <ng-container [ngTemplateOutlet]="row()" [ngTemplateOutletContext]="{ $implicit: $index }" />
        </li>
      }
    </ul>
  `,
  styles: `
    @use 'theme/widths';

    :host {
      display: grid;
      gap: var(--space-4);

      @media (width >= widths.$wide) {
        grid-template-columns: 1fr 2fr;
        align-items: start;
      }
    }

    ul:only-child {
      grid-column: 1 / -1;
    }

    li {
      align-items: start;
      gap: var(--space-3);
      padding: var(--space-3) var(--space-4);
    }

    .colour {
      flex: none;
      width: 1em;
      height: 1em;
      margin-top: 0.15em;
      border-radius: 50%;
      forced-color-adjust: none;
    }
  `,
})
export class CoreChartCountsComponent {
  readonly type = input.required<CoreChartType>();
  readonly data = input.required<readonly number[]>();
  /** One for each number, without markup. */
  readonly labels = input.required<readonly string[]>();

  protected readonly row = contentChild.required<TemplateRef<{ readonly $implicit: number }>>(TemplateRef);
  /** A chart of nothing is an empty place. */
  protected readonly hasCounts = computed(() => this.data().some((count) => count > 0));
  protected readonly colourOf = chartColour;
}
