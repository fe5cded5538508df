import { LONGEST_VISIT } from '@platform/visit-store';

const SIGNS = ['pointerdown', 'keydown'];
/** In milliseconds. Timers stand still while a device sleeps, so the clock is looked at. */
const LOOK_INTERVAL = 60_000;

/** An open form would show the next person what a visitor has typed, such as a password. So the app starts anew. */
export function endVisits(isVisitor: () => boolean): void {
  let lastSign = Infinity;
  for (const sign of SIGNS) {
    addEventListener(sign, () => (lastSign = Date.now()), { capture: true });
  }
  setInterval(() => {
    if (isVisitor() && Date.now() - lastSign >= LONGEST_VISIT) {
      location.reload();
    }
  }, LOOK_INTERVAL);
}
