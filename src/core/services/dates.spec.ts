/*
 * Checks the formatted output of `CoreDates` against the locale data of the platform that runs the
 * tests. Each test sets the language or the browser's list, ticks so that the loading effect runs,
 * and then waits, since the names arrive asynchronously. Once the wait is over, the remaining
 * checks can read at once.
 */
import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDates } from './dates';

/**
 * Local time, so the zone of the machine does not matter. 14:05 tells 12-hour from 24-hour clocks,
 * and the 9th of March tells 09/03 from 03/09.
 */
const AFTERNOON = new Date(2026, 2, 9, 14, 5).getTime();

test.each([
  ['en', 'March 9, 2026, 2:05 PM', 'Monday, March 2026', '2 hours', '2 hours ago'],
  ['es', '9 de marzo de 2026, 14:05', 'lunes, marzo 2026', '2 horas', 'hace 2 horas'],
  ['pl', '9 marca 2026, 14:05', 'poniedziałek, marzec 2026', '2 godziny', '2 godziny temu'],
  ['ja', '2026年3月9日, 14:05', '月曜日, 3月 2026', '2 時間', '2 時間前'],
  ['sr-lt', '9. mart 2026., 14:05', 'ponedeljak, mart 2026', '2 sata', 'pre 2 sata'],
  ['he', '9 במרץ 2026, 14:05', 'יום שני, מרץ 2026', 'שעתיים', 'לפני שעתיים'],
  ['eu', '2026ko martxoaren 9a, 14:05', 'astelehena, martxoa 2026', '2 ordu', 'duela 2 ordu'],
  ['un', 'March 9, 2026, 2:05 PM', 'Monday, March 2026', '2 hours', '2 hours ago'],
])('dates in %s follow the language of the app', async (language, day, month, hours, ago) => {
  const dates = TestBed.inject(CoreDates);
  TestBed.inject(CoreLangProvider).current.set(language);
  TestBed.inject(ApplicationRef).tick();
  await vi.waitFor(() => expect(dates.date(AFTERNOON).format('LL, LT')).toBe(day));
  // Without a day in the format the month stands alone: Polish has "marzec" here, but "marca"
  // above.
  expect(dates.date(AFTERNOON).format('dddd, MMMM YYYY')).toBe(month);
  expect(dates.duration(7200).humanize()).toBe(hours);
  // Seen from two hours later the moment is past, so `isFuture` is false and -2 hours are
  // formatted.
  expect(dates.date(AFTERNOON).from(AFTERNOON + 7200_000)).toBe(ago);
});

// The first English entry decides, even behind another language; a bare "en" gives the American
// order.
test.each([
  [['en-GB', 'en'], '09/03/2026', '9 March 2026 at 2:05 pm'],
  [['de-DE', 'en-AU', 'en-US'], '09/03/2026', '9 March 2026 at 2:05 pm'],
  [['en-US', 'en-GB'], '03/09/2026', 'March 9, 2026 2:05 PM'],
  [['fr', 'en'], '03/09/2026', 'March 9, 2026 2:05 PM'],
])('English dates for a browser in %s have the order of its country', async (languages, short, long) => {
  // Must come before the tick, in which the effect picks the locale.
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(languages);
  const dates = TestBed.inject(CoreDates);
  TestBed.tick();
  await vi.waitFor(() => expect(dates.date(AFTERNOON).format('L')).toBe(short));
  // Browsers may put a narrow no-break space before "pm".
  expect(dates.date(AFTERNOON).format('LLL').replace(/\s/g, ' ')).toBe(long);
});

test.each(['bg', 'lt'])(
  'short dates in %s name the month, for which the language has only a short number',
  async (language) => {
    const dates = TestBed.inject(CoreDates);
    TestBed.inject(CoreLangProvider).current.set(language);
    TestBed.inject(ApplicationRef).tick();
    await vi.waitFor(() => expect(dates.language()).toBe(language));
    // Any letters will do, but digits fail: `months` must have fallen back to the long names.
    expect(dates.date(AFTERNOON).format('D MMM')).toMatch(/^9 \p{L}+$/u);
  },
);
