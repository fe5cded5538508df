import { Directive, ElementRef, inject, signal } from '@angular/core';

const LARGEST = 8;
/** How much one notch of a wheel, about a hundred, enlarges. */
const WHEEL_SPEED = 0.002;

interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * A scroll area whose picture fits at first, and is enlarged by two fingers, by the wheel, by a double tap and by
 * `zoomBy`. The place under the fingers stays there.
 */
@Directive({
  selector: '[coreZoom]',
  exportAs: 'coreZoom',
  host: {
    '(wheel)': 'turnWheel($event)',
    '(touchstart)': 'startPinch($event)',
    '(touchmove)': 'pinch($event)',
    '(dblclick)': 'zoomBy(scale() > 1 ? 0 : 2, { x: $event.clientX, y: $event.clientY })',
    '(pointermove)': 'drag($event)',
  },
})
export class CoreZoomDirective {
  /** 1: the picture fits. */
  readonly scale = signal(1);
  readonly largest = LARGEST;

  private readonly area = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private fingerDistance = 0;

  /** Once its shape is known. */
  fit(picture: EventTarget | null): void {
    const { naturalWidth, naturalHeight } = picture as HTMLImageElement;
    this.area.style.setProperty('--ratio', String(naturalWidth / naturalHeight || 1));
  }

  zoomBy(factor: number, place = this.getCentre()): void {
    const picture = this.area.querySelector('img')!;
    const before = picture.getBoundingClientRect();
    this.scale.update((scale) => Math.min(LARGEST, Math.max(1, scale * factor)));
    // At once and not at the next redraw: the new place of the picture is measured.
    this.area.style.setProperty('--scale', String(this.scale()));
    const after = picture.getBoundingClientRect();
    this.area.scrollBy({
      left: after.left + ((place.x - before.left) / before.width) * after.width - place.x,
      top: after.top + ((place.y - before.top) / before.height) * after.height - place.y,
      behavior: 'instant',
    });
  }

  protected turnWheel(event: WheelEvent): void {
    event.preventDefault();
    this.zoomBy(Math.exp(-event.deltaY * WHEEL_SPEED), { x: event.clientX, y: event.clientY });
  }

  protected startPinch({ touches }: TouchEvent): void {
    this.fingerDistance = touches.length === 2 ? measureDistance(touches) : 0;
  }

  protected pinch(event: TouchEvent): void {
    if (!this.fingerDistance || event.touches.length !== 2) {
      return;
    }
    event.preventDefault();
    const [first, second] = event.touches;
    const distance = measureDistance(event.touches);
    const middle = { x: (first.clientX + second.clientX) / 2, y: (first.clientY + second.clientY) / 2 };
    this.zoomBy(distance / this.fingerDistance, middle);
    this.fingerDistance = distance;
  }

  /** Fingers scroll by themselves; a mouse does not. */
  protected drag(event: PointerEvent): void {
    if (event.pointerType === 'mouse' && event.buttons === 1) {
      this.area.scrollBy({ left: -event.movementX, top: -event.movementY, behavior: 'instant' });
    }
  }

  private getCentre(): Point {
    const { left, top, width, height } = this.area.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  }
}

function measureDistance([first, second]: TouchList): number {
  return Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY);
}
