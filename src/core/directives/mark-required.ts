import { DOCUMENT, Directive, ElementRef, effect, inject, input } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** Adds the mark of a required field to the end of its label. */
@Directive({ selector: '[core-mark-required]' })
export class CoreMarkRequiredDirective {
  readonly coreMarkRequired = input.required<unknown>({ alias: 'core-mark-required' });

  constructor() {
    const label: HTMLElement = inject(ElementRef).nativeElement;
    const lang = inject(CoreLangProvider);
    const utils = inject(CoreUtilsProvider);
    const mark = inject(DOCUMENT).createElement('span');
    mark.className = 'core-input-required-asterisk';
    // Never alone on a line: the first character joins it to the word before.
    mark.textContent = '\u2060*';
    mark.role = 'img';
    effect(() => {
      mark.title = mark.ariaLabel = lang.instant('core.required');
      if (utils.isTrueOrOne(this.coreMarkRequired())) {
        label.append(mark);
      } else {
        mark.remove();
      }
    });
  }
}
