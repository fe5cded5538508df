import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreDates } from '@core/services/dates';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { remembered } from './remembered';

/** How long ago a moment in Unix seconds was: "3 days ago". */
@Pipe({ name: 'coreTimeAgo', pure: false })
export class CoreTimeAgoPipe implements PipeTransform {
  private readonly clock = inject(CoreSiteClock);
  private readonly dates = inject(CoreDates);

  readonly transform = remembered((seconds: number) => {
    const now = this.clock.now();
    // What has just happened may seem to lie a moment ahead.
    return this.dates.date(Math.min(seconds * 1000, now)).from(now);
  });
}
