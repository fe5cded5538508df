/** In pixels: how near the edge a finger has to be, and how far the page goes in one step. */
const EDGE = 56;
const STEP = 8;
/** Milliseconds between two steps. */
const PACE = 16;

/** Scrolls the page on while something is dragged near its upper or lower edge. */
export class EdgeScroll {
  private readonly content: HTMLIonContentElement | null;
  private timer?: ReturnType<typeof setInterval>;

  constructor(dragged: Element) {
    this.content = dragged.closest('ion-content');
  }

  follow(y: number): void {
    this.stop();
    const { top = 0, bottom = 0 } = this.content?.getBoundingClientRect() ?? {};
    const step = y < top + EDGE ? -STEP : y > bottom - EDGE ? STEP : 0;
    if (this.content && step) {
      this.timer = setInterval(() => void this.content!.scrollByPoint(0, step, 0), PACE);
    }
  }

  stop(): void {
    clearInterval(this.timer);
  }
}
