import { TestBed } from '@angular/core/testing';
import { CoreChronoComponent } from './chrono';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('counts while it runs, tells its end once and goes back to zero', () => {
  const fixture = TestBed.createComponent(CoreChronoComponent);
  const ended = vi.fn();
  fixture.componentInstance.onEnd.subscribe(ended);
  const set = (name: string, value: unknown) => {
    fixture.componentRef.setInput(name, value);
    TestBed.tick();
  };
  const after = (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds);
    TestBed.tick();
    return fixture.nativeElement.textContent;
  };

  set('endTime', 70_000);
  expect(after(5000)).toBe('00:00:00');
  set('running', true);
  expect(after(65_000)).toBe('00:01:05');
  set('running', false);
  expect(after(60_000)).toBe('00:01:05');
  expect(ended).not.toHaveBeenCalled();
  set('running', true);
  expect(after(10_000)).toBe('00:01:15');
  expect(ended).toHaveBeenCalledTimes(1);

  set('reset', true);
  expect(after(0)).toBe('00:00:00');
  expect(after(70_000)).toBe('00:01:10');
  expect(ended).toHaveBeenCalledTimes(2);
});
