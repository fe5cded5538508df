/*
 * Feeds a fake viewport's resize events to the service and compares its state and the events it
 * sends.
 */
import { TestBed } from '@angular/core/testing';
import { CoreEventsProvider } from './events.service';
import { CoreKeyboard } from './keyboard.service';

afterEach(() => vi.unstubAllGlobals());

test('tells when the keyboard opens and closes, and nothing of the bars of a browser', () => {
  const viewport = Object.assign(new EventTarget(), { height: 800, scale: 1 });
  // Must precede the injection, as the constructor subscribes to the viewport.
  vi.stubGlobal('visualViewport', viewport);
  vi.stubGlobal('innerHeight', 800);
  const keyboard = TestBed.inject(CoreKeyboard);
  const heard: number[] = [];
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.KEYBOARD_CHANGE, ({ height }) => heard.push(height));

  // Covered heights are 56, 300, 300 and 0: 56 is below the threshold, and the repeated 300 sends
  // no second event.
  for (const height of [744, 500, 500, 800]) {
    viewport.height = height;
    viewport.dispatchEvent(new Event('resize'));
    expect(keyboard.isOpen()).toBe(height === 500);
  }
  expect(heard).toEqual([300, 0]);
});
