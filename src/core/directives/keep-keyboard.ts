import { DOCUMENT, Directive, inject, input } from '@angular/core';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** Pressing the button leaves the focus in an input, so that the on-screen keyboard stays open. */
@Directive({ selector: '[core-keep-keyboard]', host: { '(mousedown)': 'press($event)' } })
export class CoreKeepKeyboardDirective {
  /** Selector of the input. */
  readonly selector = input.required<string>({ alias: 'core-keep-keyboard' });
  /** Whether this element is the button itself and not one that holds it. */
  readonly inButton = input<unknown>(false);

  private readonly document = inject(DOCUMENT);
  private readonly utils = inject(CoreUtilsProvider);

  protected press(event: MouseEvent): void {
    const onButton =
      this.utils.isTrueOrOne(this.inButton()) || (event.target as Element).closest('button, ion-button') !== null;
    if (onButton && this.document.activeElement?.closest(this.selector())) {
      event.preventDefault();
    }
  }
}
