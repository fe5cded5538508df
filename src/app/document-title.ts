import { DOCUMENT, Injectable, afterEveryRender, inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';

/** Names the page that the user sees, and the app, in the browser's tab and to screen readers. */
@Injectable({ providedIn: 'root' })
export class DocumentTitle {
  private readonly document = inject(DOCUMENT);
  private readonly name = inject(CoreAppProvider).getName();
  /** Kept up to date by the browser. */
  private readonly titles = this.document.getElementsByClassName('core-page-title');

  constructor() {
    afterEveryRender({ read: () => this.show() });
  }

  private show(): void {
    // A page that another one or a modal covers is inert.
    const page = [...this.titles].findLast((title) => !title.closest('[inert]'))?.textContent.trim();
    const title = page ? `${page} – ${this.name}` : this.name;
    if (this.document.title !== title) {
      this.document.title = title;
    }
  }
}
