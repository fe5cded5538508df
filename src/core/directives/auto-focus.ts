import { Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** An input, or one of Ionic's parts around one. */
interface Focusable extends HTMLElement {
  setFocus?(): Promise<void>;
}

/** Puts the focus in the input when it is shown. */
@Directive({ selector: '[core-auto-focus]' })
export class CoreAutoFocusDirective {
  readonly coreAutoFocus = input<unknown>('', { alias: 'core-auto-focus' });

  constructor() {
    const field: Focusable = inject(ElementRef).nativeElement;
    const utils = inject(CoreUtilsProvider);
    afterRenderEffect(() => {
      const wanted = this.coreAutoFocus();
      if (wanted === '' || utils.isTrueOrOne(wanted)) {
        void (field.setFocus?.() ?? field.focus());
      }
    });
  }
}
