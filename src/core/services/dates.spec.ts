import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDates } from './dates';

test('dates follow the language of the app', async () => {
  const dates = TestBed.inject(CoreDates);
  const lang = TestBed.inject(CoreLangProvider);
  const noon = new Date(2026, 2, 9, 12, 5).getTime();
  expect(dates.date(noon).format('LL, LT')).toBe('March 9, 2026, 12:05 PM');
  expect(dates.duration(3600).humanize()).toBe('an hour');

  lang.current.set('es');
  TestBed.inject(ApplicationRef).tick();
  await vi.waitFor(() => expect(dates.language()).toBe('es'));
  expect(dates.date(noon).format('LL, LT')).toBe('9 de marzo de 2026, 12:05');
  expect(dates.duration(3600).humanize()).toBe('una hora');
});
