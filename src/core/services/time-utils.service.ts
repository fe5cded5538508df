import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';

const UNITS = [
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
  ['second', 1],
] as const;
/** For the languages whose units browsers do not know. Both have one form for all numbers. */
const UNIT_NAMES: Readonly<Record<string, Readonly<Record<(typeof UNITS)[number][0], string>>>> = {
  eu: { day: 'egun', hour: 'ordu', minute: 'minutu', second: 'segundo' },
  tg: { day: 'рӯз', hour: 'соат', minute: 'дақиқа', second: 'сония' },
};

@Injectable({ providedIn: 'root' })
export class CoreTimeUtilsProvider {
  private readonly lang = inject(CoreLangProvider);

  /** Now, in whole Unix seconds, by the clock of this device. Times of a site go by `CoreSiteClock`. */
  timestamp(): number {
    return Math.floor(Date.now() / 1000);
  }

  /** A duration in the language of the app: "1 hour, 5 minutes". */
  formatTime(seconds: number): string {
    const locales = this.lang.locales();
    const names = UNIT_NAMES[this.lang.current()];
    const parts: string[] = [];
    let rest = Math.max(0, Math.round(seconds));
    for (const [unit, length] of UNITS) {
      const count = Math.floor(rest / length);
      rest %= length;
      if (count || (length === 1 && !parts.length)) {
        parts.push(
          names
            ? `${count} ${names[unit]}`
            : count.toLocaleString(locales, { style: 'unit', unit, unitDisplay: 'long' }),
        );
      }
    }
    return new Intl.ListFormat(locales, { type: 'unit' }).format(parts);
  }

  /** The local time now, in a form fit for a file name. */
  readableTimestamp(): string {
    const now = new Date();
    const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000);
    return local.toISOString().slice(0, 19).replace(/[T:]/g, '-');
  }
}
