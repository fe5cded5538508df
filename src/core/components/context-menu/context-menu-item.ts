import { Component, inject, input, numberAttribute } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { Subject } from 'rxjs';

/** Closes the menu. Until it is closed nothing else on the page can take the focus. */
export type CoreContextMenuDone = () => Promise<void>;

/** An entry of `core-context-menu`, which shows it when it is open. */
@Component({ selector: 'core-context-menu-item', template: '', styles: ':host { display: none; }' })
export class CoreContextMenuItemComponent {
  /** HTML of which the plain text is shown. */
  readonly content = input<string>();
  /** Higher ones come first. */
  readonly priority = input(0, { transform: (value: unknown) => numberAttribute(value, 0) });
  /** The icon at the end; "spinner" while the action runs. */
  readonly iconAction = input<string>();
  /** The icon at the start. */
  readonly iconDescription = input<string>();
  readonly href = input<string>();
  readonly captureLink = input<unknown>(false);
  readonly autoLogin = input<string>();
  /** With false the menu stays open when the entry is tapped, until the action closes it. */
  readonly closeOnClick = input<unknown>(true);
  readonly hidden = input<unknown>(false);
  readonly badge = input<string | number>();

  private readonly taps = new Subject<CoreContextMenuDone>();
  readonly action = outputFromObservable(this.taps);

  private readonly utils = inject(CoreUtilsProvider);

  /** Whether a tap does something. */
  isActive(): boolean {
    return this.taps.observed || !!this.href();
  }

  isHidden(): boolean {
    return this.utils.isTrueOrOne(this.hidden());
  }

  tap(done: CoreContextMenuDone): void {
    this.taps.next(done);
    if (!this.utils.isFalseOrZero(this.closeOnClick())) {
      void done();
    }
  }
}
