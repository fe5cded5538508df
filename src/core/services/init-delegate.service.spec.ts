/*
 * Drives one delegate through a whole start under fake timers, with handlers that log their begin
 * and end to a shared list.
 */
import { TestBed } from '@angular/core/testing';
import { CoreInitDelegate } from './init-delegate.service';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('blocking handlers run one by one before the start is over, the others once the first page shows', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const init = TestBed.inject(CoreInitDelegate);
  const steps: string[] = [];
  const add = (name: string, priority: number, blocking: boolean, fails = false) =>
    init.registerHandler({
      name,
      priority,
      blocking,
      load: async () => {
        steps.push(`${name} begins`);
        await Promise.resolve();
        steps.push(`${name} ends`);
        if (fails) {
          throw new Error('broken');
        }
      },
    });
  add('restore', 700, true);
  add('extras', 1000, false);
  // Registered last but run first, since 900 beats 700; its failure must not stop "restore".
  add('upgrade', 900, true, true);

  init.executeInitHandlers();
  expect(init.isReady()).toBe(false);
  await init.ready();
  // Even with all timers run, "extras" stays out despite its priority of 1000: its turn waits for
  // `firstPageShown`, whose head start is a timer too.
  await vi.runAllTimersAsync();

  expect(init.isReady()).toBe(true);
  expect(steps).toEqual(['upgrade begins', 'upgrade ends', 'restore begins', 'restore ends']);

  init.firstPageShown();
  await vi.runAllTimersAsync();
  expect(steps.slice(4)).toEqual(['extras begins', 'extras ends']);
});
