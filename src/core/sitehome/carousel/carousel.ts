/*
 * Shows pictures as slides with a row of dots, and leaves the movement to CoreSwiping, whose code
 * is loaded after the first render. The index that comes back through its callback marks the
 * current dot. Whether the page is shown is kept here as well, since that can change before the
 * code has arrived.
 */
import { Component, DestroyRef, ElementRef, afterNextRender, inject, input, signal } from '@angular/core';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { whenPageShows } from '@core/navigation/page';
import { loadCode } from '@platform/load-code';
import type { CoreSwiping } from './swiping';

/** Pictures that change by themselves and can be swiped. They say nothing that a screen reader should tell. */
@Component({
  selector: 'core-sitehome-carousel',
  imports: [CoreExternalContentDirective],
  template: `
    <div class="swiper-wrapper">
      @for (slide of slides(); track slide) {
        <div class="swiper-slide"><img core-external-content alt="" fallback="" draggable="false" [src]="slide" /></div>
      }
    </div>
    <div class="dots">
      @for (slide of slides(); track slide; let index = $index) {
        <span [class.current]="index === current()"></span>
      }
    </div>
  `,
  styleUrl: './carousel.scss',
  host: { class: 'swiper', 'aria-hidden': 'true' },
})
export class CoreSiteHomeCarouselComponent {
  /** Addresses of the pictures. */
  readonly slides = input.required<readonly string[]>();

  private readonly destroyRef = inject(DestroyRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private swiping?: CoreSwiping;
  private isPageShown = false;

  protected readonly current = signal(0);

  constructor() {
    whenPageShows(
      () => this.setPageShown(true),
      () => this.setPageShown(false),
    );
    afterNextRender(() => void this.start());
    this.destroyRef.onDestroy(() => this.swiping?.end());
  }

  /** The first picture is there before. */
  private async start(): Promise<void> {
    const { CoreSwiping } = await loadCode(() => import('./swiping'));
    // The component may be gone by the time the code arrives. Its destroy callback has then run
    // already, so nothing would end a CoreSwiping made now.
    if (!this.destroyRef.destroyed) {
      this.swiping = new CoreSwiping(this.element, (index) => this.current.set(index), this.isPageShown);
    }
  }

  private setPageShown(isShown: boolean): void {
    // Kept for start, which hands the latest state over when it creates the swiping.
    this.isPageShown = isShown;
    this.swiping?.setPageShown(isShown);
  }
}
