import { Directive, output } from '@angular/core';

/** In milliseconds. */
const LONG = 500;
/** A finger never lies quite still. In pixels. */
const STILL = 10;

/** Tells that a finger or the mouse was held down on the element. */
@Directive({ selector: '[coreLongPress]', host: { '(pointerdown)': 'press($event)' } })
export class CoreLongPressDirective {
  readonly coreLongPress = output<void>();

  protected press({ clientX, clientY, isPrimary, button }: PointerEvent): void {
    if (!isPrimary || button) {
      return;
    }
    const ended = new AbortController();
    const { signal } = ended;
    const timer = setTimeout(() => {
      ended.abort();
      this.coreLongPress.emit();
    }, LONG);
    const end = () => ended.abort();
    signal.addEventListener('abort', () => clearTimeout(timer));
    document.addEventListener('pointerup', end, { signal });
    document.addEventListener('pointercancel', end, { signal });
    document.addEventListener(
      'pointermove',
      (event) => Math.hypot(event.clientX - clientX, event.clientY - clientY) > STILL && end(),
      { signal },
    );
  }
}
