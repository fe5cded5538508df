import { Injectable, inject } from '@angular/core';
import { TEXT_FIELDS } from '@core/services/app.service';
import { Device } from '@platform/device';

const DIALOGS = 'ion-alert, ion-action-sheet, ion-loading, ion-popover';
const KINDS = ['Alert', 'ActionSheet', 'Loading', 'Modal', 'Popover'];

/**
 * Brings the focus back to where the user was when a dialog or a modal closes. Ionic does that only for what had the
 * focus just before, which is nothing when one dialog follows another.
 */
@Injectable({ providedIn: 'root' })
export class FocusReturn {
  private readonly device = inject(Device);
  private readonly origins = new WeakMap<EventTarget, HTMLElement>();
  private last?: HTMLElement;

  listen(): void {
    addEventListener('focusin', (event) => this.remember(event));
    for (const kind of KINDS) {
      addEventListener(`ion${kind}WillPresent`, ({ target }) => this.last && this.origins.set(target!, this.last));
      addEventListener(`ion${kind}DidDismiss`, ({ target }) => this.bringBack(target as Element));
    }
  }

  private remember(event: Event): void {
    // Ionic's buttons have the focus inside their own elements.
    const path = event.composedPath();
    if (!path.some((place) => place instanceof Element && place.matches(DIALOGS))) {
      this.last = path[0] as HTMLElement;
    }
  }

  private bringBack(dialog: Element): void {
    const { activeElement, body } = document;
    const isLost = !activeElement || activeElement === body || dialog.contains(activeElement);
    const origin = this.origins.get(dialog);
    // On a phone the field would bring its keyboard along.
    if (isLost && origin && !(this.device.isMobile && origin.matches(TEXT_FIELDS))) {
      origin.focus();
    }
  }
}
