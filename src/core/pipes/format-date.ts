import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDates } from '@core/services/dates';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { numberReader } from './numbers';
import { remembered } from './remembered';

/** A moment in milliseconds, or now when there is none, in a format of the date library or of the app's texts. */
@Pipe({ name: 'coreFormatDate', pure: false })
export class CoreDateFormatPipe implements PipeTransform {
  private readonly clock = inject(CoreSiteClock);
  private readonly dates = inject(CoreDates);
  private readonly lang = inject(CoreLangProvider);
  private readonly read = numberReader('CoreDateFormatPipe');

  readonly transform = remembered((timestamp: number | string | false | null | undefined, format: string) =>
    this.read(timestamp || this.clock.now(), (milliseconds) =>
      this.dates.date(milliseconds).format(this.pattern(format)),
    ),
  );

  /** "dfmediumdate" stands for the text "core.dfmediumdate". */
  private pattern(format: string): string {
    if (format.startsWith('df')) {
      return this.lang.instant(`core.${format}`);
    }
    return format.indexOf('.') > 0 ? this.lang.instant(format) : format;
  }
}
