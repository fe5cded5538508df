import { LONGEST_VISIT } from '@platform/visit-store';

const SIGNS = ['pointerdown', 'keydown'];
/** In milliseconds. */
const LOOK_INTERVAL = 60_000;

/**
 * An open form would show the next person what a visitor has typed, such as a password. So the app starts anew. Timers stand
 * still while a device sleeps: then the tap of whoever wakes it tells that too much time has gone by, and is no sign of the
 * visitor.
 */
export function endVisits(isVisitor: () => boolean): void {
  let lastSign = Infinity;
  const look = () => {
    if (isVisitor() && Date.now() - lastSign >= LONGEST_VISIT) {
      location.reload();
    }
  };
  const noteSign = () => {
    look();
    lastSign = Date.now();
  };
  SIGNS.forEach((sign) => addEventListener(sign, noteSign, { capture: true }));
  addEventListener('visibilitychange', look);
  setInterval(look, LOOK_INTERVAL);
}
