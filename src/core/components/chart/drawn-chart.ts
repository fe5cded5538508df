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

Chart.register(ArcElement, BarController, BarElement, CategoryScale, Legend, LinearScale, PieController, Tooltip);

export type CoreChartType = 'pie' | 'bar';

/** Neighbours differ in lightness too, for those who do not tell the colours apart. */
const COLOURS = ['#1a5394', '#f2a33a', '#2f8f83', '#f3cf5b', '#8c3b6f', '#9cc3ea', '#b3541e', '#a9d3a0', '#4a4e69'];

/** Fills a canvas, whatever its size on the page. */
export class CoreDrawnChart {
  private readonly observer = new ResizeObserver(() => this.fit());
  private chart?: Chart;

  constructor(private readonly canvas: HTMLCanvasElement) {
    this.observer.observe(canvas);
  }

  draw(type: CoreChartType, data: readonly number[], labels: readonly string[]): void {
    this.chart?.destroy();
    this.chart = new Chart(this.canvas, {
      type,
      data: { labels: [...labels], datasets: [{ data: [...data], backgroundColor: COLOURS }] },
      options: {
        responsive: false,
        maintainAspectRatio: false,
        animation: false,
        plugins: { legend: { display: type === 'pie', position: 'bottom' } },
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
