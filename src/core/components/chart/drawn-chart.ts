import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  Legend,
  LinearScale,
  PieController,
  Tooltip,
} from 'chart.js';
import { chartColour } from './colour';

Chart.register(ArcElement, BarController, BarElement, CategoryScale, Legend, LinearScale, PieController, Tooltip);

export type CoreChartType = 'pie' | 'bar';

/** Fills a canvas, whatever its size on the page. */
export class CoreDrawnChart {
  private readonly observer = new ResizeObserver(() => this.fit());
  private chart?: Chart;

  constructor(private readonly canvas: HTMLCanvasElement) {
    this.observer.observe(canvas);
  }

  draw(type: CoreChartType, data: readonly number[], labels: readonly string[], hasKey: boolean): void {
    this.chart?.destroy();
    this.chart = new Chart(this.canvas, {
      type,
      data: {
        labels: [...labels],
        datasets: [{ data: [...data], backgroundColor: data.map((_, index) => chartColour(index)) }],
      },
      options: {
        responsive: false,
        maintainAspectRatio: false,
        animation: false,
        plugins: { legend: { display: hasKey, position: 'bottom' } },
        // They count things.
        ...(type === 'bar' && { scales: { y: { ticks: { precision: 0 } } } }),
      },
    } as ChartConfiguration);
    this.fit();
  }

  destroy(): void {
    this.observer.disconnect();
    this.chart?.destroy();
  }

  /** What is hidden has no size yet. */
  private fit(): void {
    const { clientWidth, clientHeight } = this.canvas;
    if (clientWidth) {
      this.chart?.resize(clientWidth, clientHeight);
    }
  }
}
