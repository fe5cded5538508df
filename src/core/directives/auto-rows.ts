import { DestroyRef, Directive, ElementRef, afterEveryRender, inject, output } from '@angular/core';

/** A text area that is as high as its text. */
@Directive({
  selector: 'textarea[core-auto-rows]',
  host: { rows: '1', style: 'box-sizing: border-box; min-height: 0', '(input)': 'fit()' },
})
export class CoreAutoRowsDirective {
  /** The height has changed. */
  readonly onResize = output<void>();

  private readonly area: HTMLTextAreaElement = inject(ElementRef).nativeElement;
  private height = 0;
  /** To which the height fits. Measuring lays the page out anew, which must not happen at every draw. */
  private text?: string;

  constructor() {
    // The text also changes without the user, for instance when a form is emptied.
    afterEveryRender({ mixedReadWrite: () => this.area.value !== this.text && this.fit() });
    // The lines break elsewhere when the phone is turned or all text grows. A change within the observer is an error.
    const sizes = new ResizeObserver(() => requestAnimationFrame(() => this.fit()));
    sizes.observe(this.area);
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
  }

  protected fit(): void {
    const { area, height: before } = this;
    area.style.height = 'auto';
    const borders = area.offsetHeight - area.clientHeight;
    this.height = area.scrollHeight + borders;
    // What is hidden has no height yet.
    this.text = area.scrollHeight ? area.value : undefined;
    // The observer hears of larger text by the height alone.
    area.style.height = `${this.height / Number.parseFloat(getComputedStyle(area).fontSize)}em`;
    if (before && this.height !== before) {
      this.onResize.emit();
    }
  }
}
