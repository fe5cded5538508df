import { DestroyRef, Directive, ElementRef, afterNextRender, computed, inject, signal } from '@angular/core';
import { CorePaper } from '@core/services/paper.service';

/** Some screens above and below what the user sees, for whoever scrolls fast. */
const NEAR = '300% 0px';

/**
 * A part of a long `core-message-list`. It holds its messages while they are near, and their place otherwise, so that
 * thousands cost no more than some:
 *
 *     <div coreMessageBlock #part="coreMessageBlock">
 *       @if (part.isNear()) { … }
 *     </div>
 */
@Directive({
  selector: '[coreMessageBlock]',
  exportAs: 'coreMessageBlock',
  // With the messages, and not before: Safari moves the place of whoever reads when the list is shorter for a moment.
  host: { '[style.height.px]': 'isNear() ? undefined : height()' },
})
export class CoreMessageBlockDirective {
  readonly isNear = computed(() => this.height() === undefined || this.paper.isPrinting());

  /** Of its messages, while they are far. */
  protected readonly height = signal<number | undefined>(undefined);

  private readonly paper = inject(CorePaper);
  private readonly block: HTMLElement = inject(ElementRef).nativeElement;

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const root = this.block.closest('core-message-list');
      const observer = new IntersectionObserver((entries) => this.move(entries.at(-1)!), { root, rootMargin: NEAR });
      observer.observe(this.block);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  private move({ isIntersecting, boundingClientRect: { height } }: IntersectionObserverEntry): void {
    // Without a height the page itself is hidden.
    if (isIntersecting || height) {
      this.height.set(isIntersecting ? undefined : height);
    }
  }
}
