import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreDates } from '@core/services/dates';
import { remembered } from './remembered';

/** Date and time of a moment in Unix seconds. */
@Pipe({ name: 'coreToLocaleString', pure: false })
export class CoreToLocaleStringPipe implements PipeTransform {
  private readonly dates = inject(CoreDates);

  readonly transform = remembered((seconds: number) => this.dates.date(seconds * 1000).format('lll'));
}
