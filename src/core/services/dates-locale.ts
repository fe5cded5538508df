import type { Dayjs } from 'dayjs/esm';

/** In the morning of a day and a month with one digit each, so that their zeros show. */
const SAMPLE = new Date(2026, 2, 9, 9, 5);

type Format = Intl.DateTimeFormatOptions;
type Unit = 'second' | 'minute' | 'hour' | 'day' | 'month' | 'year';

/** What the date library wants to know of a language, taken from the browser. */
export function makeLocale(name: string, locales: string[]): ILocale {
  const pattern = (format: Format) => readPattern(new Intl.DateTimeFormat(locales, format));
  const relative = new Intl.RelativeTimeFormat(locales);
  const unit =
    (unit: Unit, one?: 1) =>
    (count: number, isDuration: boolean, _key: string, isFuture: boolean): string => {
      const value = one ?? count;
      if (isDuration) {
        return value.toLocaleString(locales, { style: 'unit', unit, unitDisplay: 'long' });
      }
      // In Hebrew, browsers say some numbers twice: "לפני שעתיים (2)".
      return relative.format(isFuture ? value : -value, unit).replace(/ \(\d\)$/, '');
    };
  const time = pattern({ timeStyle: 'short' });
  const weekdaysShort = weekdays(locales, 'short');
  const [morning, afternoon] = [9, 21].map((hour) => dayPeriod(locales, hour));
  const locale = {
    name,
    months: months(locales, 'long'),
    monthsShort: months(locales, 'short'),
    weekdays: weekdays(locales, 'long'),
    weekdaysShort,
    weekdaysMin: weekdaysShort,
    ordinal: String,
    meridiem: (hour: number) => (hour < 12 ? morning : afternoon),
    formats: {
      LT: time,
      LTS: time.replace('mm', 'mm:ss'),
      L: pattern({ year: 'numeric', month: '2-digit', day: '2-digit' }),
      LL: pattern({ dateStyle: 'long' }),
      LLL: pattern({ dateStyle: 'long', timeStyle: 'short' }),
      LLLL: pattern({ dateStyle: 'full', timeStyle: 'short' }),
    },
    relativeTime: {
      // Many languages say "2 days" in another way after "ago", so each unit comes with it.
      future: '%s',
      past: '%s',
      s: unit('second'),
      m: unit('minute', 1),
      mm: unit('minute'),
      h: unit('hour', 1),
      hh: unit('hour'),
      d: unit('day', 1),
      dd: unit('day'),
      M: unit('month', 1),
      MM: unit('month'),
      y: unit('year', 1),
      yy: unit('year'),
    },
  };
  // The library takes functions for names, too, but its types do not say so.
  return locale as unknown as ILocale;
}

/** Many languages have another form of the month after a day: "9 marca", but "marzec 2026". */
function months(locales: string[], month: 'long' | 'short'): (date: Dayjs, format: string) => string {
  const days = Array.from({ length: 12 }, (_, index) => new Date(2026, index, 9));
  const alone = days.map(new Intl.DateTimeFormat(locales, { month }).format);
  if (/^\d+$/.test(alone[0])) {
    // Some languages have numbers in place of short names, which only their own short dates put in order.
    return months(locales, 'long');
  }
  const dates = new Intl.DateTimeFormat(locales, { month, day: 'numeric' });
  const withDay = days.map((day, index) => {
    const name = find(dates.formatToParts(day), 'month');
    return /^\d/.test(name) ? alone[index] : name;
  });
  return (date, format) => (/D/.test(format.replace(/\[.*?\]/g, '')) ? withDay : alone)[date.month()];
}

function weekdays(locales: string[], weekday: 'long' | 'short'): string[] {
  const format = new Intl.DateTimeFormat(locales, { weekday });
  // The first of them is a Sunday.
  return Array.from({ length: 7 }, (_, index) => format.format(new Date(2026, 2, 1 + index)));
}

function dayPeriod(locales: string[], hour: number): string {
  const format = new Intl.DateTimeFormat(locales, { hour: 'numeric', hour12: true });
  return find(format.formatToParts(new Date(2026, 2, 9, hour)), 'dayPeriod');
}

/** The order and the signs of a format, in the letters of the date library. */
function readPattern(format: Intl.DateTimeFormat): string {
  const hour = format.resolvedOptions().hour12 ? 'h' : 'H';
  const letters: Partial<Record<Intl.DateTimeFormatPartTypes, (value: string) => string>> = {
    year: () => 'YYYY',
    month: (value) => (/^\d/.test(value) ? 'M'.repeat(value.length) : 'MMMM'),
    day: (value) => 'D'.repeat(value.length),
    weekday: () => 'dddd',
    hour: (value) => hour.repeat(value.length),
    minute: () => 'mm',
    dayPeriod: () => 'A',
  };
  return format
    .formatToParts(SAMPLE)
    .map(({ type, value }) => letters[type]?.(value) ?? `[${value}]`)
    .join('');
}

function find(parts: readonly Intl.DateTimeFormatPart[], type: Intl.DateTimeFormatPartTypes): string {
  return parts.find((part) => part.type === type)?.value ?? '';
}
