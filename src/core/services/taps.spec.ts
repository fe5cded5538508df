import { CoreTaps } from './taps.service';

const ENTER = 'Enter';
const [FAR, TOUCH] = [{ clientX: 200 }, { pointerType: 'touch' }];

let taps: CoreTaps;
let now = 0;

beforeEach(() => {
  taps = new CoreTaps();
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  document.body.innerHTML = `
    <div class="ion-page"><button id="save"></button><button id="other"></button>
      <core-format-text><a id="egg"></a><button id="approve"></button></core-format-text>
      <div class="core-frame"></div></div>
    <div class="ion-page"><button id="menu"></button><core-back-button><button id="back"></button></core-back-button></div>
    <ion-alert><button id="delete"></button></ion-alert>`;
});

/** Whether the element gets a tap that comes so many milliseconds after the last one. */
function tap(id: string, wait: number, init: object = {}): boolean {
  now += wait;
  const event = Object.hasOwn(init, 'key') ? new KeyboardEvent('keydown', init) : new MouseEvent('click', init);
  const given = { target: document.getElementById(id), timeStamp: now, ...init };
  Object.entries(given).forEach(([name, value]) => Object.defineProperty(event, name, { value }));
  return taps.isMeant(event);
}

test('a tap right after another one does not reach what has come to its place, and all others do', () => {
  expect(tap('save', 1000, TOUCH)).toBe(true);
  expect(tap('menu', 300, TOUCH)).toBe(false);
  expect(tap('menu', 300, TOUCH)).toBe(false);
  expect(tap('menu', 100, { ...TOUCH, ...FAR })).toBe(true);
  expect(tap('save', 100, { detail: 1 })).toBe(true);
  expect(tap('other', 100, { detail: 2 })).toBe(true);
  expect(tap('menu', 100, { detail: 2 })).toBe(false);
  expect(tap('back', 100, { detail: 2 })).toBe(true);
  expect(tap('delete', 500, TOUCH)).toBe(true);
});

test('taps that a text leads reach the text only, until there was a pause or the finger has moved on', () => {
  const text = document.querySelector('core-format-text')!;
  expect(tap('egg', 1000)).toBe(true);
  taps.lead(text);
  for (const id of ['delete', 'save', 'approve']) {
    expect(tap(id, 400)).toBe(false);
    expect(tap('egg', 400)).toBe(true);
  }
  expect(tap('delete', 400, { key: ENTER })).toBe(false);
  expect(tap('delete', 700, { key: ENTER, repeat: true })).toBe(false);
  expect(tap('back', 100)).toBe(true);
  expect(tap('save', 100, FAR)).toBe(true);
  // It may have said "Tap here, then there, then here".
  expect(tap('delete', 100)).toBe(false);
  expect(tap('delete', 500)).toBe(true);
});

test('a frame may have led the finger anywhere', () => {
  expect(tap('save', 1000)).toBe(true);
  taps.lead(document.querySelector('.core-frame')!);
  expect(tap('delete', 400, FAR)).toBe(false);
  expect(tap('delete', 500, FAR)).toBe(true);
});

test('whoever comes back from a window that a text has opened taps at once, but not where the finger was there', () => {
  taps.listen();
  const comeBack = (clientX: number) => {
    expect(tap('egg', 1000)).toBe(true);
    taps.lead(document.querySelector('core-format-text')!);
    dispatchEvent(new FocusEvent('blur'));
    now += 2000;
    dispatchEvent(new PointerEvent('pointermove', { clientX }));
    dispatchEvent(new FocusEvent('focus'));
  };
  comeBack(FAR.clientX);
  expect(tap('delete', 100, FAR)).toBe(false);
  comeBack(0);
  expect(tap('delete', 100, FAR)).toBe(true);
});

test('what an address from outside opens takes a tap once there was a pause', () => {
  taps.listen();
  taps.lead('outside');
  expect(tap('delete', 400)).toBe(false);
  now += 2000;
  // The user was tapping in another window.
  dispatchEvent(new FocusEvent('focus'));
  expect(tap('delete', 400)).toBe(false);
  expect(tap('delete', 500)).toBe(true);
});
