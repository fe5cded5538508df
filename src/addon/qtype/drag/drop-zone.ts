/*
 * Shows one place of a drag question and the piece that lies in it. The board owns the state:
 * which piece is placed or held is computed from its signals, and taps go back to it as calls. The
 * parent asks each shown place for its distance to find the one a finger aims at.
 */
import { Component, ElementRef, computed, inject, input } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreAnswerMarkPipe } from '@core/question/answer-mark';
import type { DragAim, DragBoard, DragItem } from './drag-board';
import type { DropZone } from './drag-html';
import { AddonQtypeDraggableDirective } from './draggable';

/** A place for one item. It is as large as the largest item that fits, so that its size gives nothing away. */
@Component({
  selector: 'addon-qtype-drop-zone',
  imports: [AddonQtypeDraggableDirective, CoreAnswerMarkPipe, CoreFormatTextDirective, CoreTranslatePipe],
  templateUrl: './drop-zone.html',
})
export class AddonQtypeDropZoneComponent {
  readonly board = input.required<DragBoard<DragItem, DropZone>>();
  readonly zone = input.required<DropZone>();
  /** From 1. */
  readonly number = input.required<number>();
  readonly isClosed = input(false);
  /** The style of a place that was marked. */
  readonly markClass = input('');
  readonly component = input<string>();
  readonly componentId = input<number>();

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * Compared by identity, so the zone must be the very object with which the board was built.
   */
  protected readonly piece = computed(() =>
    this.board()
      .placed()
      .find(({ place }) => place === this.zone()),
  );
  protected readonly isHeld = computed(() => Boolean(this.piece() && this.board().isHeld(this.piece()!)));
  /**
   * A place whose own piece is held doesn't want it back.
   */
  protected readonly isWanted = computed(() => !this.isHeld() && this.board().held()?.item.group === this.zone().group);
  /**
   * Length counts characters, not width.
   */
  protected readonly largestLabel = computed(
    () =>
      this.board()
        .items.filter(({ group }) => group === this.zone().group)
        .map(({ label }) => label)
        .toSorted((a, b) => b.length - a.length)[0],
  );

  /** In pixels; nothing while the place cannot be seen. */
  getDistance({ x, y }: DragAim): number | undefined {
    // The distance is 0 inside and runs to the nearest edge outside: with edges at 100 and 200, x
    // = 230 at a fitting height gives 30.
    const { left, right, top, bottom, width } = this.element.firstElementChild!.getBoundingClientRect();
    return width ? Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom)) : undefined;
  }

  /**
   * Putting comes first, so a filled place also takes a held item of its group.
   */
  protected tap(): void {
    if (this.isWanted()) {
      this.board().put(this.zone());
    } else if (this.piece()) {
      this.board().tap(this.piece()!);
    }
  }

  protected empty(): void {
    // Must come before put(), which is given no piece.
    this.board().held.set(this.piece());
    this.board().put();
  }
}
