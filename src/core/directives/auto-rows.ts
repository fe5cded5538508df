import { DestroyRef, Directive, ElementRef, afterEveryRender, inject, output } from '@angular/core';

/** Where the browser does not do it. Measuring lays the whole page out anew with each letter. */
const MEASURES = !globalThis.CSS?.supports?.('field-sizing', 'content');

/** A text area that is as high as its text. */
@Directive({
  selector: 'textarea[core-auto-rows]',
  host: { rows: '1', style: 'box-sizing: border-box; min-height: 0; field-sizing: content' },
})
export class CoreAutoRowsDirective {
  /** The height has changed. */
  readonly onResize = output<void>();

  private readonly area: HTMLTextAreaElement = inject(ElementRef).nativeElement;
  private height = 0;
  /** To which the height fits. */
  private text?: string;

  constructor() {
    // The lines break elsewhere when the phone is turned or all text grows. A change within the observer is an error.
    const sizes = new ResizeObserver(() => requestAnimationFrame(() => this.resized()));
    sizes.observe(this.area);
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
    if (MEASURES) {
      this.area.addEventListener('input', () => this.fit());
      // The text also changes without the user, for instance when a form is emptied.
      afterEveryRender({ mixedReadWrite: () => this.area.value !== this.text && this.fit() });
    }
  }

  private resized(): void {
    if (MEASURES) {
      this.fit();
    } else {
      this.setHeight(this.area.offsetHeight);
    }
  }

  private fit(): void {
    const { area } = this;
    area.style.height = 'auto';
    const borders = area.offsetHeight - area.clientHeight;
    const height = area.scrollHeight + borders;
    // What is hidden has no height yet.
    this.text = area.scrollHeight ? area.value : undefined;
    // The observer hears of larger text by the height alone.
    area.style.height = `${height / Number.parseFloat(getComputedStyle(area).fontSize)}em`;
    this.setHeight(height);
  }

  private setHeight(height: number): void {
    const { height: before } = this;
    this.height = height;
    if (before && height !== before) {
      this.onResize.emit();
    }
  }
}
