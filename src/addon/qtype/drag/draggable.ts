import { DestroyRef, Directive, ElementRef, inject, input, output } from '@angular/core';
import type { DragBoard, DragItem, DragPiece } from './drag-board';
import { EdgeScroll } from './edge-scroll';

/** In pixels. A finger that slips no further has tapped. */
const SLIP = 8;

/**
 * Lets a button be dragged over the board, by finger, pen or mouse. One that is only pressed stays a button, also for the
 * keyboard: `tapped` tells of it.
 */
@Directive({
  selector: 'button[addonQtypeDraggable]',
  host: {
    '[class.addon-qtype-draggable]': 'piece()',
    '(pointerdown)': 'press($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'release($event)',
    '(pointercancel)': 'cancel()',
    '(touchmove)': 'keepPage($event)',
    '(click)': 'click($event)',
    '(keydown.escape)': 'board().letGo()',
  },
})
export class AddonQtypeDraggableDirective<Item extends DragItem, Place extends object> {
  readonly board = input.required<DragBoard<Item, Place>>({ alias: 'addonQtypeDraggable' });
  /** Missing: there is nothing to drag now. */
  readonly piece = input<DragPiece<Item, Place>>();
  readonly tapped = output<MouseEvent>();

  private readonly button = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private start?: PointerEvent;
  private shadow?: HTMLElement;
  private scroll?: EdgeScroll;
  /** The browser reports the end of a drag as a click, too. */
  private hasDragged = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.end());
  }

  protected press(event: PointerEvent): void {
    if (this.piece() && event.isPrimary && event.button === 0) {
      this.start = event;
      this.button.setPointerCapture(event.pointerId);
    }
  }

  protected move({ clientX: x, clientY: y }: PointerEvent): void {
    const piece = this.piece();
    if (!this.start || !piece) {
      return;
    }
    const [right, down] = [x - this.start.clientX, y - this.start.clientY];
    if (!this.shadow && Math.hypot(right, down) <= SLIP) {
      return;
    }
    this.shadow ??= castShadow(this.button);
    this.shadow.style.translate = `${right}px ${down}px`;
    this.board().drag(piece, { x, y, shadow: this.shadow });
    this.scroll ??= new EdgeScroll(this.button);
    this.scroll.follow(y);
  }

  protected release(event: PointerEvent): void {
    if (this.shadow) {
      // The page may have moved on below a finger that lay still.
      this.move(event);
      this.hasDragged = true;
      setTimeout(() => (this.hasDragged = false));
      this.board().drop();
    }
    this.end();
  }

  /** For the browser no swipe has begun, so that nothing goes on moving and swallows the next tap. */
  protected keepPage(event: Event): void {
    if (this.start && event.cancelable) {
      event.preventDefault();
    }
  }

  protected cancel(): void {
    if (this.shadow) {
      this.board().letGo();
    }
    this.end();
  }

  protected click(event: MouseEvent): void {
    if (!this.hasDragged) {
      this.tapped.emit(event);
    }
  }

  private end(): void {
    this.scroll?.stop();
    this.shadow?.remove();
    this.start = this.shadow = this.scroll = undefined;
  }
}

/** A copy that follows the finger, above all that the page cuts off. */
function castShadow(button: HTMLElement): HTMLElement {
  const shadow = button.cloneNode(true) as HTMLElement;
  const { left, top, width, height } = button.getBoundingClientRect();
  const { fontSize } = getComputedStyle(button);
  shadow.classList.add('addon-qtype-drag-shadow');
  shadow.ariaHidden = 'true';
  Object.assign(shadow.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    fontSize,
  });
  document.body.append(shadow);
  return shadow;
}
