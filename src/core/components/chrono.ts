import { Component, effect, inject, input, numberAttribute, output, signal, untracked } from '@angular/core';
import { CoreSecondsToHMSPipe } from '@core/pipes/seconds-to-hms';
import { CoreUtilsProvider } from '@core/services/utils.service';

const TICK = 100;

/** A stopwatch that tells when its time is over. */
@Component({
  selector: 'core-chrono',
  imports: [CoreSecondsToHMSPipe],
  template: `{{ time() / 1000 | coreSecondsToHMS }}`,
})
export class CoreChronoComponent {
  readonly running = input<unknown>(false);
  /** In milliseconds of counted time. Without it the stopwatch has no end. */
  readonly endTime = input(NaN, { transform: numberAttribute });
  /** Goes back to zero when this becomes true. */
  readonly reset = input<unknown>(false);
  readonly onEnd = output<void>();

  protected readonly time = signal(0);

  private readonly utils = inject(CoreUtilsProvider);
  private zeroAt = 0;

  constructor() {
    effect((onCleanup) => {
      if (this.utils.isTrueOrOne(this.running())) {
        this.zeroAt = Date.now() - untracked(this.time);
        const ticking = setInterval(() => this.count(), TICK);
        onCleanup(() => clearInterval(ticking));
      }
    });
    effect(() => {
      if (this.utils.isTrueOrOne(this.reset())) {
        this.zeroAt = Date.now();
        this.time.set(0);
      }
    });
  }

  private count(): void {
    const before = this.time();
    const time = Date.now() - this.zeroAt;
    this.time.set(time);
    if (before < this.endTime() && time >= this.endTime()) {
      this.onEnd.emit();
    }
  }
}
