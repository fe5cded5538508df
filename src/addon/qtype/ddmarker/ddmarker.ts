/*
 * Sets markers on a picture and turns their spots into answer fields. The markup of the question
 * becomes a board, and points and fields are computed from what is placed on it. Clicks and arrow
 * keys change the board through put, with points in pixels of the picture, so answers do not
 * depend on the size on screen. A new question builds a new board, and whatever was held or placed
 * on the old one is gone.
 */
import { Component, type OnInit, computed, viewChild } from '@angular/core';
import type { DragOntoImageQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreAnswerMarkPipe } from '@core/question/answer-mark';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { type DragAim, DragBoard, type DragPiece } from '../drag/drag-board';
import { type DragMarker, type PicturePoint, findMarkers, readPoints, writePoints } from '../drag/drag-html';
import { AddonQtypeDragQuestionComponent } from '../drag/drag-question';
import { AddonQtypeDraggableDirective } from '../drag/draggable';
import { AddonQtypePictureComponent } from '../drag/picture';

type PlacedMarker = Required<DragPiece<DragMarker, PicturePoint>>;

/** What the arrow keys do to a marker, in parts of the step. */
const ARROWS: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
/** In pixels of the picture; the smaller one with the shift key. */
const STEPS = { large: 10, small: 1 };

/** Markers are dragged to where the learner finds something on a picture. */
@Component({
  selector: 'addon-qtype-ddmarker',
  imports: [
    AddonQtypeDragQuestionComponent,
    AddonQtypeDraggableDirective,
    AddonQtypePictureComponent,
    CoreAnswerMarkPipe,
    CoreFormatTextDirective,
    CoreTranslatePipe,
  ],
  templateUrl: './ddmarker.html',
})
export class AddonQtypeDdMarkerComponent extends CoreQuestionBaseComponent<DragOntoImageQuestion> implements OnInit {
  /**
   * A value of "5,5;7,9" places the same marker twice. Pieces refer to the very objects in the
   * marker list, because the board and the fields compare items by identity.
   */
  protected readonly board = computed(() => {
    const markers = findMarkers(this.question().ddArea ?? '');
    const placed = markers.flatMap((item) => readPoints(item.value).map((place) => ({ item, place })));
    return new DragBoard<DragMarker, PicturePoint>(markers, placed, (_, aim) => this.findPoint(aim));
  });
  protected readonly points = computed(() =>
    this.board()
      .placed()
      .map(({ place }) => place),
  );
  /**
   * A marker without a place keeps its field with an empty value, so taking it off the picture
   * clears the answer.
   */
  protected readonly fields = computed(() =>
    this.board().items.map((marker) => {
      const own = this.board()
        .placed()
        .filter(({ item }) => item === marker);
      return { name: marker.name, value: writePoints(own.map(({ place }) => place)) };
    }),
  );

  /**
   * Cannot be read before the view exists. The board merely keeps a callback that leads here, so
   * ngOnInit can already ask for the board.
   */
  private readonly picture = viewChild.required(AddonQtypePictureComponent);

  constructor() {
    super('AddonQtypeDdMarkerComponent');
  }

  ngOnInit(): void {
    if (!this.board().items.length) {
      this.giveUp('markers');
    }
  }

  /** Without a finger or a mouse it comes into the middle, from where the arrow keys move it. */
  protected putAt({ detail, clientX, clientY }: MouseEvent): void {
    // Browsers count clicks in detail, which is 0 when a key set off the click; its coordinates
    // then point at nothing on the picture.
    this.board().put(detail ? this.picture().find(clientX, clientY) : this.picture().getMiddle());
  }

  protected press(event: KeyboardEvent, marker: PlacedMarker): void {
    const arrow = ARROWS[event.key];
    if (arrow) {
      // Otherwise the arrow key would scroll the page as well.
      event.preventDefault();
      const step = event.shiftKey ? STEPS.small : STEPS.large;
      // ArrowLeft with shift gives [-1, 0], without it [-10, 0].
      const [right, down] = arrow.map((part) => part * step);
      const { x, y } = marker.place;
      // put moves the held piece, so the marker is taken up first. It has to be the piece from the
      // board itself, since put finds the old place by identity and sets the new one at the same
      // position in the list.
      this.board().held.set(marker);
      this.board().put(this.picture().keepInside({ x: x + right, y: y + down }));
    } else if (event.key === 'Delete' || event.key === 'Backspace') {
      // Held and then put without a place, the marker leaves the picture and can be chosen again.
      this.board().held.set(marker);
      this.board().put();
    }
  }

  /** The tip of the marker counts, which the finger does not hide. */
  private findPoint({ shadow }: DragAim): PicturePoint | undefined {
    // The middle of the pin is used, in pixels of the window: a pin at 100 that is 20 wide points
    // at 110. Without a .pin in the shadow this throws.
    const { x, y, width, height } = shadow.querySelector('.pin')!.getBoundingClientRect();
    return this.picture().find(x + width / 2, y + height / 2);
  }
}
