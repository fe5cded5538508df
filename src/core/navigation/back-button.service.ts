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
  /** WebKit goes on to tell an old state once a frame has been to other pages. */
  private isAbove = history.state === PAGE_ABOVE;

  /** `goBack` answers whether there was something to go back from. If not, the user leaves the app. */
  listen(goBack: () => Promise<boolean>): void {
    window.addEventListener('popstate', async ({ state }) => {
      this.isAbove = state === PAGE_ABOVE;
      if (this.isAbove) {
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
    if (!this.isAbove) {
      this.isAbove = true;
      history.pushState(PAGE_ABOVE, '');
    }
  }
}
