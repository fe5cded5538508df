/** In milliseconds. What takes longer holds up taps on a phone. */
const PIECE = 8;

/** Tells how many rows of a long list to draw at once: as many as this device draws without a pause that one notices. */
export class CoreDrawingPace {
  private began?: number;

  constructor(private rows: number) {}

  begin(): number {
    this.began = performance.now();
    return this.rows;
  }

  /** The rows of the last piece are drawn. */
  end(): void {
    if (this.began !== undefined) {
      const wanted = (this.rows * PIECE) / (performance.now() - this.began);
      this.rows = Math.max(1, Math.round(Math.min(wanted, this.rows * 2)));
      this.began = undefined;
    }
  }
}
