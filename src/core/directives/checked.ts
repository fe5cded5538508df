import { Directive, ElementRef, afterRenderEffect, inject, input, signal } from '@angular/core';

/**
 * Whether a switch that takes effect at once is on. With `[checked]` it would stay as the user left it when the change
 * fails so soon that nothing was drawn in between, as it does without a network:
 *
 *     <input #toggle type="checkbox" role="switch" [coreChecked]="state()" (change)="change(toggle.checked)" />
 */
@Directive({ selector: 'input[coreChecked]', host: { '(change)': 'turned()' } })
export class CoreCheckedDirective {
  readonly coreChecked = input.required<boolean>();

  private readonly turns = signal(0);

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLInputElement>>(ElementRef);
    afterRenderEffect(() => {
      this.turns();
      nativeElement.checked = this.coreChecked();
    });
  }

  protected turned(): void {
    this.turns.update((count) => count + 1);
  }
}
