import { Component, type Signal, effect, inject, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePopover } from '@core/navigation/popover';

/** Tells that what was typed is not safe. It goes by itself when it is. */
@Component({
  selector: 'addon-mod-quiz-connection-error',
  imports: [CoreTranslatePipe],
  template: '<p>{{ "addon.mod_quiz.connectionerror" | translate }}</p>',
  styles: `
    :host {
      display: block;
      padding: var(--space-4);
      background: var(--danger-soft);
      color: var(--danger);
    }

    p {
      margin: 0;
    }
  `,
})
export class AddonModQuizConnectionErrorComponent {
  readonly hasError = input.required<Signal<boolean>>();

  constructor() {
    const popover = inject(CorePopover);
    effect(() => {
      if (!this.hasError()()) {
        void popover.close();
      }
    });
  }
}
