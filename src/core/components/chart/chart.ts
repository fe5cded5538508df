import { DestroyRef, Directive, ElementRef, afterRenderEffect, computed, inject, input } from '@angular/core';
import { loadCode } from '@platform/load-code';
import type { CoreDrawnChart, CoreChartType } from './drawn-chart';

const WIDTH = 'min(100%, 500px)';

/** Draws numbers on a canvas of the height that its attribute says. Screen readers get them as a text. */
@Directive({
  selector: 'canvas[core-chart]',
  host: {
    // The library sets a width of its own, which the limits overrule, and would take margins off it.
    style: `display: block; position: relative; inset-inline-start: calc(50% - ${WIDTH} / 2); min-width: ${WIDTH}; max-width: ${WIDTH}`,
    '[style.height.px]': 'height',
    '[attr.role]': "text() ? 'img' : 'presentation'",
    '[attr.aria-label]': 'text() || null',
  },
})
export class CoreChartDirective {
  readonly type = input.required<CoreChartType>();
  readonly data = input.required<readonly number[]>();
  /** One for each number. */
  readonly labels = input.required<readonly string[]>();
  /** Whether the canvas says which colour is which. A page with long labels does it beside, with `chartColour`. */
  readonly showKey = input(true);

  private readonly canvas: HTMLCanvasElement = inject(ElementRef).nativeElement;
  private chart?: Promise<CoreDrawnChart>;

  protected readonly height = this.canvas.height;
  protected readonly text = computed(() =>
    this.labels()
      .map((label, index) => `${label}: ${this.data()[index]}`)
      .join(', '),
  );

  constructor() {
    afterRenderEffect(
      () => void this.draw(this.type(), this.data(), this.labels(), this.type() === 'pie' && this.showKey()),
    );
    inject(DestroyRef).onDestroy(() => void this.chart?.then((chart) => chart.destroy()));
  }

  /** The library comes with the first chart. */
  private async draw(...drawn: Parameters<CoreDrawnChart['draw']>): Promise<void> {
    this.chart ??= loadCode(() => import('./drawn-chart')).then(
      ({ CoreDrawnChart }) => new CoreDrawnChart(this.canvas),
    );
    (await this.chart).draw(...drawn);
  }
}
