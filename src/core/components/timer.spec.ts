import { TestBed } from '@angular/core/testing';
import { startApp } from '@testing/start-app';
import { CoreTimerComponent } from './timer';

const NOW = 1_700_000_000;
const DAY = 86_400;

beforeEach(() => vi.useFakeTimers({ now: NOW * 1000 }));
afterEach(() => vi.useRealTimers());

function timer(inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(CoreTimerComponent);
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  const finished = vi.fn();
  fixture.componentInstance.finished.subscribe(finished);
  TestBed.tick();
  const element: HTMLElement = fixture.nativeElement;
  return {
    finished,
    text: () => element.textContent!.trim(),
    classes: () => element.querySelector('ion-item')!.classList,
    pass: (seconds: number) => {
      vi.advanceTimersByTime(seconds * 1000);
      TestBed.tick();
    },
  };
}

test('counts down, grows redder at the end and tells once that time is up', () => {
  const { text, classes, pass, finished } = timer({ endTime: NOW + 3725, timerText: 'Time left' });
  expect(text()).toBe('Time left 01:02:05');
  pass(3705);
  expect(text()).toBe('Time left 00:00:20');
  expect([...classes()].join()).not.toContain('timeleft');
  pass(15);
  expect(classes()).toContain('core-timer-timeleft-5');
  expect(finished).not.toHaveBeenCalled();
  pass(5);
  expect(text()).toBe('core.timesup');
  pass(10);
  expect(finished).toHaveBeenCalledTimes(1);
});

test('an end in the past counts at once', () => {
  const { text, finished } = timer({ endTime: String(NOW - 60), timerText: 'Time left' });
  expect(text()).toBe('core.timesup');
  expect(finished).toHaveBeenCalledTimes(1);
});

test.each([
  ['was set ends nothing before its time', -DAY, 'Time left 00:1', 0],
  ['stood still in its sleep ends what is over', 0, 'core.timesup', 1],
])('a clock that %s', async (_, seconds, shown, ends) => {
  vi.useRealTimers();
  const { server } = await startApp([]);
  const { text, finished } = timer({ endTime: server.state.now() + 1000, timerText: 'Time left' });
  server.control('clock', { seconds });
  // That of the site, too, which runs here.
  const { now } = Date;
  const later = vi.spyOn(Date, 'now').mockImplementation(() => now() + DAY * 1000);
  onTestFinished(() => later.mockRestore());
  server.control('calls', { clear: true });
  await vi.waitFor(() => expect(server.control('calls', {})).toHaveLength(1), 3000);
  await new Promise((resolve) => setTimeout(resolve, 1100));
  TestBed.tick();
  expect(text()).toContain(shown);
  expect(finished).toHaveBeenCalledTimes(ends);
});
