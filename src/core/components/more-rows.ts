import { Component, DestroyRef, ElementRef, afterRenderEffect, effect, inject, model } from '@angular/core';
import { CorePage } from '@core/navigation/page';
import { CorePaper } from '@core/services/paper.service';

/** Rows that a long list draws with its page, which has enough to do. */
export const FIRST_ROWS = 1;
/** Rows that follow in each frame while the end is near, so that a slow phone takes taps between them. */
const MORE_ROWS = 2;

/**
 * Stands at the end of a long list while some of its rows are not drawn yet, and asks for more of them when the end comes
 * near. The page shows as soon as its first rows do:
 *
 *     @for (course of courses().slice(0, rows()); track course.id) { … }
 *     @if (rows() < courses().length) {
 *       <core-more-rows [(rows)]="rows" />
 *     }
 */
@Component({
  selector: 'core-more-rows',
  template: '',
  styles: `
    /* Reaches up over the last rows, so that it comes into sight before they end. */
    :host {
      display: block;
      height: 3000px;
      margin-top: -3000px;
      visibility: hidden;
      pointer-events: none;
    }
  `,
})
export class CoreMoreRowsComponent {
  readonly rows = model.required<number>();

  private readonly nearEnd = new IntersectionObserver((entries) => {
    if (entries.at(-1)!.isIntersecting) {
      // The first one has most to make.
      this.rows.update((rows) => rows + Math.min(rows + 1, MORE_ROWS));
    }
  });

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const page = inject(CorePage, { optional: true });
    const paper = inject(CorePaper);
    const isInSight = () => page?.visible() ?? true;
    inject(DestroyRef).onDestroy(() => this.nearEnd.disconnect());
    // An observer tells at once where the end is: the rows may be too few to fill the screen.
    // Below another page it waits, so that the new one comes sooner.
    afterRenderEffect(() => {
      this.rows();
      this.nearEnd.disconnect();
      if (isInSight()) {
        this.nearEnd.observe(element);
      }
    });
    effect(() => {
      if (paper.isPrinting() && isInSight()) {
        this.rows.set(Infinity);
      }
    });
  }
}
