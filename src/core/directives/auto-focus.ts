import { Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** An input, or one of Ionic's parts around one. */
interface Focusable extends HTMLElement {
  setFocus?(): Promise<void>;
}

/** In milliseconds. */
const PATIENCE = 2000;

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
        focusWhenReady(field);
      }
    });
  }
}

/**
 * Ionic's parts hide their content until they are ready, and some of them move it, which takes the focus away. Later than
 * `end` the user may be elsewhere.
 */
function focusWhenReady(field: Focusable, end = performance.now() + PATIENCE): void {
  if (isReady(field)) {
    void (field.setFocus?.() ?? field.focus());
  } else if (performance.now() < end) {
    requestAnimationFrame(() => focusWhenReady(field, end));
  }
}

function isReady(field: Element): boolean {
  for (let part: Element | null = field; part; part = part.parentElement) {
    if (part.localName.startsWith('ion-') && !part.classList.contains('hydrated')) {
      return false;
    }
  }
  return field.checkVisibility({ visibilityProperty: true });
}
