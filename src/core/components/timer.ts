import { Component, DestroyRef, computed, effect, inject, input, numberAttribute, output, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreSecondsToHMSPipe } from '@core/pipes/seconds-to-hms';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreIconComponent } from './icon';

/** From here on the timer grows redder with each second. */
const LAST_SECONDS = 15;
/** No clock goes so wrong by itself while a page is open. In milliseconds. */
const DRIFT = 5000;

/** Counts down to a moment and tells when it has come. */
@Component({
  selector: 'core-timer',
  imports: [CoreIconComponent, CoreSecondsToHMSPipe, CoreTranslatePipe, IonItem],
  template: `
    <ion-item lines="none" role="timer" [class]="['core-timer', align(), urgency()]">
      <core-icon slot="start" name="timer" />
      <div>
        @if (timeLeft() > 0) {
          @if (timerText()) {
            {{ timerText() }}&ngsp;
          }
          <strong>{{ timeLeft() | coreSecondsToHMS }}</strong>
        } @else {
          <strong class="core-timesup">{{ 'core.timesup' | translate }}</strong>
        }
      </div>
    </ion-item>
  `,
  styleUrl: './timer.scss',
})
export class CoreTimerComponent {
  /** In Unix seconds. */
  readonly endTime = input.required({ transform: numberAttribute });
  readonly timerText = input('');
  readonly align = input<'center' | 'right' | ''>('');
  readonly finished = output<void>();

  readonly timeLeft = computed(() => this.endTime() - this.now());

  protected readonly urgency = computed(() => {
    const left = this.timeLeft();
    return left <= LAST_SECONDS ? `core-timer-timeleft-${Math.max(left, 0)}` : '';
  });

  private readonly clock = inject(CoreSiteClock);
  private readonly sites = inject(CoreSitesProvider);
  private readonly now = signal(this.clock.timestamp());
  private start = tellStart();
  private isAsking = false;

  constructor() {
    const ticking = setInterval(() => void this.tick(), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(ticking));
    const end = effect(() => {
      if (this.timeLeft() <= 0) {
        end.destroy();
        clearInterval(ticking);
        this.finished.emit();
      }
    });
  }

  /** What ends here ends for good. So the site is asked when the clock of the device was set, or stood still in its sleep. */
  private async tick(): Promise<void> {
    const start = tellStart();
    if (Math.abs(start - this.start) > DRIFT) {
      this.start = start;
      this.isAsking = true;
      await this.sites
        .getCurrentSite()
        ?.fetchSiteInfo()
        .catch(() => undefined);
      this.isAsking = false;
    }
    if (!this.isAsking) {
      this.now.set(this.clock.timestamp());
    }
  }
}

/** When the page was loaded, as the clock of the device says now. */
function tellStart(): number {
  return Date.now() - performance.now();
}
