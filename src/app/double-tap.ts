import { Injectable } from '@angular/core';

/** The second tap comes within so many milliseconds, and pixels. */
const SOON = 400;
const NEAR = 25;
const PLACES = '.ion-page, ion-alert, ion-action-sheet, ion-loading, ion-popover';
/** Whoever taps there twice goes back twice. */
const BACK = 'core-back-button';

/**
 * Keeps the second half of a double tap from what the first half has brought to its place: the page below a form that has
 * closed, a page that has opened, the buttons of a question.
 */
@Injectable({ providedIn: 'root' })
export class DoubleTap {
  private first?: { readonly event: MouseEvent; readonly place: Element | null };

  listen(): void {
    addEventListener('click', (event) => this.check(event), { capture: true });
  }

  private check(event: MouseEvent): void {
    const target = event.target as Element;
    const place = target.closest(PLACES);
    if (this.first && place !== this.first.place && !target.closest(BACK) && isSecond(event, this.first.event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      this.first = { event, place };
    }
  }
}

/** Browsers count clicks of a mouse, but not every one counts taps. */
function isSecond(event: MouseEvent, first: MouseEvent): boolean {
  const isCounted = event.detail > 1 || (event as Partial<PointerEvent>).pointerType === 'touch';
  const distance = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY);
  return isCounted && event.timeStamp - first.timeStamp < SOON && distance < NEAR;
}
