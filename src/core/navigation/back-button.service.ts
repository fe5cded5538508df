import { Injectable } from '@angular/core';

const PAGE_ABOVE = 'page above';
/** The class of a loading indicator whose page the user may leave. */
export const MAY_LEAVE = 'core-may-leave';

/**
 * The browser's and the phone's back buttons. Pages do not change the address; one entry of the browser's history
 * stands for all that lies above the first page, so that the button has something to take away.
 */
@Injectable({ providedIn: 'root' })
export class CoreBackButton {
  /** `goBack` answers whether there was something to go back from. If not, the user leaves the app. */
  listen(goBack: () => Promise<boolean>): void {
    window.addEventListener('popstate', async () => {
      if (history.state === PAGE_ABOVE) {
        return;
      }
      if (await goBack()) {
        this.opened();
      } else {
        history.back();
      }
    });
  }

  /** A page or a modal was opened. */
  opened(): void {
    if (history.state !== PAGE_ABOVE) {
      history.pushState(PAGE_ABOVE, '');
    }
  }
}
