import { Component, ElementRef, ViewEncapsulation, afterRenderEffect, computed, inject, input } from '@angular/core';
import type { QuestionValue } from '@contract/questions';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { DragBoard, DragItem, DragPiece } from './drag-board';
import { AddonQtypeDraggableDirective } from './draggable';

interface Choice<Item extends DragItem, Place> {
  readonly piece: DragPiece<Item, Place>;
  readonly isThere: boolean;
  /** How many are left of several. */
  readonly left?: number;
  /** The user has taken it up from its place, and can put it back here. */
  readonly isHome: boolean;
}

/**
 * What all questions share whose items are dragged: how it is done, the items to choose from, and the fields from which
 * the page reads the answers. Text and places are its content.
 */
@Component({
  selector: 'addon-qtype-drag-question',
  imports: [AddonQtypeDraggableDirective, CoreFormatTextDirective, CoreNoteComponent, CoreTranslatePipe],
  templateUrl: './drag-question.html',
  styleUrl: './drag-question.scss',
  // Places stand in the text of the question, and what is dragged above the page.
  encapsulation: ViewEncapsulation.None,
})
export class AddonQtypeDragQuestionComponent<Item extends DragItem, Place extends object> {
  readonly board = input.required<DragBoard<Item, Place>>();
  readonly fields = input.required<readonly QuestionValue[]>();
  readonly isClosed = input(false);
  /** The items have a tip, which tells where on a picture they point. */
  readonly hasPins = input(false);
  /** Something in the question does not fit together. */
  readonly isBroken = input(false);
  readonly component = input<string>();
  readonly componentId = input<number>();

  /** Of a question that is closed, only what was not used. */
  protected readonly items = computed(() =>
    this.board()
      .items.map((item) => this.describe(item))
      .filter(({ isThere }) => isThere || !this.isClosed()),
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let given: string | undefined;
    // The page reads the fields as soon as it is told, so they hold the new answers by then.
    afterRenderEffect(() => {
      const now = JSON.stringify(this.fields());
      if (given !== undefined && given !== now) {
        // Browsers report only what is typed.
        element.dispatchEvent(new Event('change', { bubbles: true }));
      }
      given = now;
    });
  }

  private describe(item: Item): Choice<Item, Place> {
    const left = this.board().countLeft(item);
    const held = this.board().held();
    return {
      piece: { item },
      isThere: left > 0,
      left: item.copies > 1 && left < Infinity ? left : undefined,
      isHome: held?.item === item && held.place !== undefined,
    };
  }

  protected tap({ piece, isHome }: Choice<Item, Place>): void {
    if (isHome) {
      this.board().put();
    } else {
      this.board().tap(piece);
    }
  }
}
