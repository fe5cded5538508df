import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import type { Markup } from '@contract/common';
import { cleanHtml } from '@core/services/html-cleaner';

/** Shows a short text of the site. A long table has thousands of them, for which `core-format-text` would take seconds. */
@Directive({ selector: '[coreGradesText]' })
export class CoreGradesTextDirective {
  readonly text = input.required<Markup>({ alias: 'coreGradesText' });

  constructor() {
    const place: HTMLElement = inject(ElementRef).nativeElement;
    effect(() => place.replaceChildren(/[<&]/.test(this.text()) ? readWords(this.text()) : this.text()));
  }
}

/** Pictures and recordings would load untreated. The page of the item shows them. */
function readWords(text: Markup): Node {
  const contents = cleanHtml(text);
  contents.querySelectorAll('audio, iframe, img, video').forEach((medium) => medium.remove());
  return contents;
}
