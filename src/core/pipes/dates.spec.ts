/*
 * Runs the date pipes against a fixed clock and the texts in the source folder, and compares whole
 * strings. Each test starts the app on a fresh memory device in English, makes its own pipes and
 * may then move the clock or switch the language. The last two tests keep their pipes across such
 * a change, since they check that remembered texts do not go stale.
 */
import type { PipeTransform, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { readFileSync } from 'node:fs';
import { CoreLangProvider } from '@core/lang/lang.service';
import { MemoryDevice } from '@testing/memory-device';
import { CoreDateDayOrTimePipe } from './date-day-or-time';
import { CoreDateFormatPipe } from './format-date';
import { CoreHumanDurationPipe } from './human-duration';
import { CoreTimeAgoPipe } from './time-ago';
import { CoreToLocaleStringPipe } from './to-locale-string';

/** A Wednesday. */
const NOW = new Date(2026, 3, 15, 15, 5).getTime();
const MINUTE = 60;
const DAY = 24 * 60 * MINUTE;

beforeEach(async () => {
  // The language comes last, because its texts may be fetched and the stub must stand by then.
  new MemoryDevice().startApp();
  vi.useFakeTimers({ now: NOW });
  vi.stubGlobal('fetch', async (file: string) => new Response(readFileSync(`src/${file}`)));
  await speak('en');
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function speak(language: string): Promise<void> {
  await TestBed.inject(CoreLangProvider).changeCurrentLanguage(language);
  // Lets effects that wait for the new language run before a test reads a text.
  TestBed.tick();
}

/**
 * The fields of a pipe call inject(), which fails outside an injection context.
 */
function pipe<P extends PipeTransform>(type: Type<P>): P {
  return TestBed.runInInjectionContext(() => new type());
}

/**
 * In seconds, as the other pipes take it; only coreFormatDate takes milliseconds.
 */
const soon = NOW / 1000;

// Zero is falsy and so means now, just like undefined: it gives 3:05 PM and no time in 1970.
test.each([
  [NOW, 'LL', 'April 15, 2026'],
  [String(NOW), 'dfmediumdate', 'April 15, 2026 3:05 PM'],
  [0, 'core.dftimedate', '3:05 PM'],
  [undefined, 'dfdaymonthyear', '04-15-2026'],
  [NOW, 'dffulldate', 'Wednesday, 15 April 2026 3:05 PM'],
  [NOW, 'dfdayweekmonth', 'Wed, 15 Apr'],
])('coreFormatDate shows %s in the format %s as "%s"', (timestamp, format, text) => {
  expect(pipe(CoreDateFormatPipe).transform(timestamp, format)).toBe(text);
});

// The clock stands at 15:05, so 15 hours less is 00:05 of the same day. Six days and 15 hours back
// is thus still Thursday the 9th and shows a weekday.
test.each([
  ['earlier today', soon - 15 * 60 * MINUTE, '12:05 AM'],
  ['yesterday', soon - DAY, 'Tue'],
  ['four days ago', soon - 4 * DAY, 'Sat'],
  ['at the start of the sixth day before', soon - 6 * DAY - 15 * 60 * MINUTE, 'Thu'],
  ['a week ago', soon - 7 * DAY, '04/08/2026'],
  ['tomorrow', soon + DAY, 'Tomorrow at 3:05 PM'],
  ['in six days', String(soon + 6 * DAY), 'Tuesday at 3:05 PM'],
  ['in a week', soon + 7 * DAY, '04/22/2026'],
])('coreDateDayOrTime: %s', (_, seconds, text) => {
  expect(pipe(CoreDateDayOrTimePipe).transform(seconds)).toBe(text);
});

test('durations and times gone by read as people say them', () => {
  // One pipe serves all four values, so each new value must replace the text remembered for the
  // one before.
  expect([10 * MINUTE, '3600', 43_200, DAY].map(pipe(CoreHumanDurationPipe).transform)).toEqual([
    '10 minutes',
    'an hour',
    '12 hours',
    'a day',
  ]);
  expect(pipe(CoreTimeAgoPipe).transform(soon - 3 * DAY)).toBe('3 days ago');
  // Five minutes ahead is cut down to now; otherwise it would read as a time to come.
  expect(pipe(CoreTimeAgoPipe).transform(soon + 5 * MINUTE)).toBe('a few seconds ago');
  expect(pipe(CoreToLocaleStringPipe).transform(soon)).toBe('Apr 15, 2026 3:05 PM');
});

test('a text that is no number is logged and shown as it is', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  expect(pipe(CoreDateFormatPipe).transform('soon', 'LL')).toBe('soon');
  expect(pipe(CoreDateDayOrTimePipe).transform('soon')).toBe('soon');
  expect(pipe(CoreHumanDurationPipe).transform('soon')).toBe('soon');
  expect(log).toHaveBeenCalledWith('CoreDateFormatPipe:', 'Invalid value received', 'soon');
  expect(log).toHaveBeenCalledTimes(3);
});

test('what shows for long follows the time', () => {
  const day = pipe(CoreDateDayOrTimePipe);
  const ago = pipe(CoreTimeAgoPipe);
  expect([day.transform(soon), ago.transform(soon)]).toEqual(['3:05 PM', 'a few seconds ago']);
  // The argument stays the same, so only the clock can cause the new texts.
  vi.advanceTimersByTime(DAY * 1000);
  expect([day.transform(soon), ago.transform(soon)]).toEqual(['Wed', 'a day ago']);
});

test('dates follow the language', async () => {
  const dates = pipe(CoreDateDayOrTimePipe);
  const format = pipe(CoreDateFormatPipe);
  expect(format.transform(NOW, 'LL')).toBe('April 15, 2026');
  await speak('es');
  // The date words may follow later than the switch itself, hence the wait. The checks below rely
  // on it.
  await vi.waitFor(() => expect(format.transform(NOW, 'LL')).toBe('15 de abril de 2026'));
  expect(dates.transform(soon + DAY)).toBe('mañana, 15:05');
  expect(dates.transform(soon - DAY)).toBe('mar');
});
