/*
 * Words a moment by its distance in days from the site's clock. Text is turned into a number
 * first, and what cannot be read comes back as it is. The language and the clock are read within
 * the remembered work, so a change of either makes the text anew.
 */
import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDates } from '@core/services/dates';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { numberReader } from './numbers';
import { remembered } from './remembered';

/** A moment in Unix seconds: the time today, the day of the week near today, else the date. */
@Pipe({ name: 'coreDateDayOrTime', pure: false })
export class CoreDateDayOrTimePipe implements PipeTransform {
  private readonly clock = inject(CoreSiteClock);
  private readonly dates = inject(CoreDates);
  private readonly lang = inject(CoreLangProvider);
  private readonly read = numberReader('CoreDateDayOrTimePipe');

  readonly transform = remembered((timestamp: number | string) =>
    this.read(timestamp, (seconds) => {
      const lastWeek = this.lang.instant('core.dflastweekdate');
      // Days are counted by the calendar: on a Wednesday, yesterday gives "Tue", but seven days
      // ago gives the plain date.
      return this.dates.date(seconds * 1000).calendar(this.clock.now(), {
        sameDay: 'LT',
        lastDay: lastWeek,
        lastWeek,
        nextDay: this.lang.instant('core.dftomorrow'),
        nextWeek: this.lang.instant('core.dfnextweekdate'),
        sameElse: 'L',
      });
    }),
  );
}
