import { Injectable, Injector, afterEveryRender, inject } from '@angular/core';
import { focusPage } from '@core/navigation/page-stack';
import { TEXT_FIELDS } from '@core/services/app.service';
import { Device } from '@platform/device';

const DIALOGS = 'ion-alert, ion-action-sheet, ion-loading, ion-popover';
const KINDS = ['Alert', 'ActionSheet', 'Loading', 'Modal', 'Popover'];
const CONTROLS = 'a, button, input, select, textarea, [tabindex="0"], ion-button, ion-fab-button';

/** Where the user was. */
interface Place {
  readonly control: HTMLElement;
  readonly page: HTMLElement | null;
  /** The browser keeps it up to date, also once the control is gone. */
  readonly range: Range;
}

/**
 * Brings the focus back to where the user was when a dialog or a modal closes, and near it when the control itself has
 * gone, as buttons do whose work is done. Ionic returns only to what had the focus just before, which is nothing when one
 * dialog follows another.
 */
@Injectable({ providedIn: 'root' })
export class FocusReturn {
  private readonly device = inject(Device);
  private readonly injector = inject(Injector);
  private readonly origins = new WeakMap<EventTarget, Place>();
  private last?: Place;
  /** A button that rests while it works loses the focus, and so does one that rests when its dialog closes. */
  private readonly resting = new MutationObserver(() => {
    if (this.last && document.activeElement === document.body) {
      this.focus(this.last.control);
    }
  });

  listen(): void {
    addEventListener('focusin', (event) => this.remember(event));
    for (const kind of KINDS) {
      addEventListener(`ion${kind}WillPresent`, ({ target }) => this.last && this.origins.set(target!, this.last));
      addEventListener(`ion${kind}DidDismiss`, ({ target }) => this.closed(target as Element));
    }
    afterEveryRender({ read: () => this.rendered() }, { injector: this.injector });
  }

  private remember(event: Event): void {
    // Ionic's buttons have the focus inside their own elements.
    const path = event.composedPath();
    if (!path.some((part) => part instanceof Element && part.matches(DIALOGS))) {
      const shown = event.target as HTMLElement;
      const range = document.createRange();
      range.selectNode(shown);
      const control = path[0] as HTMLElement;
      this.last = { control, page: shown.closest('.ion-page'), range };
      this.resting.disconnect();
      this.resting.observe(control, { attributeFilter: ['disabled'] });
    }
  }

  private closed(dialog: Element): void {
    const { activeElement, body } = document;
    const isLost = !activeElement || activeElement === body || dialog.contains(activeElement);
    const origin = this.origins.get(dialog);
    if (isLost && origin) {
      this.goBack(origin);
    }
  }

  private rendered(): void {
    const { last } = this;
    if (last && !last.control.isConnected && document.activeElement === document.body) {
      this.last = undefined;
      this.goBack(last);
    }
  }

  private goBack({ control, page, range }: Place): void {
    // Beside a list, a new page may have taken the place of the one with the control.
    const stack = range.startContainer as Element;
    const shown = page?.isConnected ? page : stack.querySelector<HTMLElement>(':scope > .ion-page:last-child');
    if (control.isConnected) {
      this.focus(control);
    } else if (shown && !this.focusNear(range)) {
      focusPage(shown);
    }
  }

  /** Answers whether there is a control: what has taken the place or follows it, else what stands before it. */
  private focusNear(range: Range): boolean {
    let part = range.startContainer as Element | null;
    for (; part?.closest('ion-content, header'); part = part.parentElement) {
      const controls = [...part.querySelectorAll<HTMLElement>(CONTROLS)];
      const next = controls.filter((other) => range.comparePoint(other, 0) > 0);
      const before = controls.slice(0, controls.length - next.length).reverse();
      if ([...next, ...before].some((other) => this.focus(other.shadowRoot?.querySelector('button') ?? other))) {
        return true;
      }
    }
    return false;
  }

  /** Answers whether the control could take it. */
  private focus(control: HTMLElement): boolean {
    // On a phone a field would bring its keyboard along.
    if (!(this.device.isMobile && control.matches(TEXT_FIELDS))) {
      // What has come with the end of a dialog, or in the place of the control, stays in sight.
      control.focus({ preventScroll: true });
    }
    return control.matches(':focus');
  }
}
