import { TestBed } from '@angular/core/testing';
import { CoreScreens } from './screens.service';

test('the user hears of a slow network for some seconds, once for each screen', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const screens = TestBed.inject(CoreScreens);
  const hears = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return screens.isSlow();
  };
  const endFirst = screens.wait();
  expect([await hears(4), await hears(2), await hears(8)]).toEqual([false, true, false]);
  const endSecond = screens.wait();
  expect(await hears(6)).toBe(true);
  endFirst();
  expect(screens.isSlow()).toBe(true);
  endSecond();
  expect(screens.isSlow()).toBe(false);

  screens.wait()();
  expect(await hears(6)).toBe(false);

  // Above the screen that waits, the site asks for the password.
  let signIn!: () => void;
  const endThird = screens.wait();
  void screens.interrupt(new Promise<void>((resolve) => (signIn = resolve)));
  expect(await hears(6)).toBe(false);
  signIn();
  endThird();
  screens.wait();
  expect(await hears(6)).toBe(true);
});
