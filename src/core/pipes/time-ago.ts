import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreDates } from '@core/services/dates';
import { remembered } from './remembered';

/** How long ago a moment in Unix seconds was: "3 days ago". */
@Pipe({ name: 'coreTimeAgo', pure: false })
export class CoreTimeAgoPipe implements PipeTransform {
  private readonly dates = inject(CoreDates);

  // The site's clock can be ahead of the device's.
  readonly transform = remembered((seconds: number) => this.dates.date(Math.min(seconds * 1000, Date.now())).fromNow());
}
