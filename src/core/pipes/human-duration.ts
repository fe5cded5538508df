/*
 * Turns seconds, also when given as text, into a rounded phrase of the date library: 43,200 gives
 * "12 hours", while a text such as "soon" is logged and comes back unchanged.
 */
import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreDates } from '@core/services/dates';
import { numberReader } from './numbers';
import { remembered } from './remembered';

/** A number of seconds as people say it: 7200 are "2 hours". */
@Pipe({ name: 'coreHumanDuration', pure: false })
export class CoreHumanDurationPipe implements PipeTransform {
  private readonly dates = inject(CoreDates);
  private readonly read = numberReader('CoreHumanDurationPipe');

  readonly transform = remembered((duration: number | string) =>
    this.read(duration, (seconds) => this.dates.duration(seconds).humanize()),
  );
}
