import { TestBed } from '@angular/core/testing';
import { CoreTimeUtilsProvider } from './time-utils.service';

test.each([
  [0, '0 seconds'],
  [3600, '1 hour'],
  [90_065.4, '1 day, 1 hour, 1 minute, 5 seconds'],
])('%s seconds read as "%s"', (seconds, text) => {
  expect(TestBed.inject(CoreTimeUtilsProvider).formatTime(seconds)).toBe(text);
});

test('a time in a file name is the local one', () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 7, 8, 9) });
  onTestFinished(() => void vi.useRealTimers());
  expect(TestBed.inject(CoreTimeUtilsProvider).readableTimestamp()).toBe('2026-01-05-07-08-09');
});
